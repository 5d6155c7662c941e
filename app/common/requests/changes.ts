let count = 0;
const listeners = new Set<() => void>();

/** How often something has changed, or may have. A load that began at a lower count is outdated. */
export const changeCount = () => count;

export function onChanged(listener: () => void) {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

/**
 * Makes every load outdated. The screen in front reloads once `followUp` has finished, so a screen that `followUp`
 * closes does not ask for a record that was just deleted.
 */
export async function recordChange(followUp?: () => Promise<void>) {
  count++;
  try {
    await followUp?.();
  } finally {
    listeners.forEach(listener => listener());
  }
}
