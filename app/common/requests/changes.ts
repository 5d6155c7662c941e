let count = 0;
/** The count at this person's own latest change. */
let ownCount = 0;
const listeners = new Set<() => void>();

/** How often something has changed, or may have. A load that began at a lower count is outdated. */
export const changeCount = () => count;

export const ownChangeCount = () => ownCount;

export function onChanged(listener: () => void) {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

/** How many `followUp`s are running. They may close the screen in front, so it reloads after the last one. */
let following = 0;

function tell() {
  if (!following) listeners.forEach(listener => listener());
}

/**
 * Makes every load outdated. The screen in front reloads once `followUp` has finished, so a screen that `followUp`
 * closes does not ask for a record that was just deleted, whatever else changes meanwhile.
 */
export async function recordChange(followUp?: () => Promise<void>) {
  ownCount = ++count;
  following++;
  try {
    await followUp?.();
  } finally {
    following--;
    tell();
  }
}

/** The same for what others have changed, as a push says. This person may be typing, so nothing tells of a lost reload. */
export function recordNews() {
  count++;
  tell();
}
