/** Keeps the browser's focus in the front `FocusScope`, and shows it to people who use the keyboard. */

export const frontScope = () =>
  [...document.querySelectorAll<HTMLElement>('[data-scope]')].findLast(scope => !scope.closest('[inert]'));

/** What Tab reaches, in its order. */
export const controlsIn = (parent: Element) =>
  [...parent.querySelectorAll<HTMLElement>('input, textarea, button, [tabindex]')].filter(
    control => control.tabIndex >= 0 && !control.matches(':disabled'),
  );

let focused: HTMLElement | undefined;
const lastFocusedIn = new WeakMap<Element, HTMLElement>();

document.addEventListener('focusin', ({ target }) => {
  focused = target as HTMLElement;
  const scope = focused.closest('[data-scope]');
  if (scope && focused.tabIndex >= 0) lastFocusedIn.set(scope, focused);
});

/** The heading is the default because a key that was meant for the screen before can't press anything there. */
function focusableHeading(scope: Element) {
  const heading = scope.querySelector<HTMLElement>('[role=heading]');
  heading?.setAttribute('tabindex', '-1');
  return heading?.closest('button') ?? heading;
}

function moveFocusToFront() {
  // What is being saved is inert, too, but stays in front: whoever reads of a refusal then goes on where they were.
  if (focused?.isConnected && !focused.closest('[data-scope][inert]')) return;
  const scope = frontScope();
  if (!scope) return;
  const candidates = [
    () => lastFocusedIn.get(scope),
    () => scope.querySelector<HTMLElement>('[data-initial-focus], [role=menuitem]'),
    () => focusableHeading(scope),
    () => controlsIn(scope)[0],
  ];
  const isTouchScreen = matchMedia('(pointer: coarse)').matches;
  for (const find of candidates) {
    const candidate = find();
    // A text field would bring up the on-screen keyboard unasked.
    if (!candidate || (isTouchScreen && candidate.matches('input, textarea'))) continue;
    // Scrolling to a screen that is still sliding in would shift the whole app.
    candidate.focus({ preventScroll: true });
    if (document.activeElement === candidate) return void (focused = candidate);
  }
}

new MutationObserver(moveFocusToFront).observe(document.body, {
  subtree: true,
  childList: true,
  attributeFilter: ['inert'],
});

const setKeyboardInUse = (inUse: boolean) => document.documentElement.toggleAttribute('data-keyboard', inUse);
export const isKeyboardInUse = () => document.documentElement.hasAttribute('data-keyboard');
addEventListener('keydown', () => setKeyboardInUse(true), true);
addEventListener('pointerdown', () => setKeyboardInUse(false), true);

// The ring is dark and white so that it shows on any colour, and lies inside the control so that no list clips it.
// Bare text has no room inside, and gets a ring around it in its own colour.
document.head.appendChild(document.createElement('style')).textContent = `
  :focus { outline: none; }
  [data-keyboard] :focus:not(input, textarea) {
    outline: 2px solid #141428;
    outline-offset: -2px;
    box-shadow: inset 0 0 0 4px #fff;
  }
  [data-keyboard] :is([role=heading], span):focus {
    outline: 2px solid currentColor;
    outline-offset: 2px;
    box-shadow: none;
  }`;
