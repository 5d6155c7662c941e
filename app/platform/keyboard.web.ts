/** The keys and the mouse wheel that people expect of a web page, and that React Native's components leave out. */
import { controlsIn, frontScope } from './focus.web.ts';

/** By the element of a `FocusScope`. Only dialogs, menus and drawers have one. */
export const escapeHandlers = new WeakMap<object, () => void>();

/** Each returns whether it has handled the key. */
const keys: Record<string, (target: HTMLElement, event: KeyboardEvent) => boolean> = {
  Escape(_target, { repeat }) {
    const close = escapeHandlers.get(frontScope() ?? document);
    if (!repeat) close?.();
    return close !== undefined;
  },
  ' ': (target, event) =>
    click(target, '[role=checkbox], [role=radio], [role=switch], [role=tab], [role=menuitem]', event),
  // A held key must not go on to press whatever gets the focus next.
  Enter: (target, event) => click(target, '[role=link]', event) || (event.repeat && !target.matches('textarea')),
  Tab: (target, { shiftKey }) => wrapAround(target, shiftKey),
  ArrowLeft: target => focus(beside(target, -1)),
  ArrowRight: target => focus(beside(target, 1)),
  ArrowUp: target => focus(inNextRow(target, -1)) || scrollByKey(target, -lineHeight),
  ArrowDown: target => focus(inNextRow(target, 1)) || scrollByKey(target, lineHeight),
  PageUp: target => scrollByKey(target, -innerHeight * 0.7),
  PageDown: target => scrollByKey(target, innerHeight * 0.7),
};

// In the capture phase, because text fields and buttons stop their key events.
document.addEventListener(
  'keydown',
  event => {
    if (event.altKey || event.ctrlKey || event.metaKey || event.isComposing) return;
    if (!keys[event.key]?.(event.target as HTMLElement, event)) return;
    event.preventDefault();
    event.stopPropagation();
  },
  true,
);

function click(target: HTMLElement, selector: string, { repeat }: KeyboardEvent) {
  if (!target.matches(selector)) return false;
  if (!repeat) target.click();
  return true;
}

function focus(control?: HTMLElement) {
  control?.focus();
  return control !== undefined;
}

/** In a dialog, Tab goes from the last control to the first instead of to the browser's own bars. */
function wrapAround(target: HTMLElement, backwards: boolean) {
  const scope = frontScope();
  if (!scope || !escapeHandlers.has(scope)) return false;
  const controls = controlsIn(scope);
  const side = backwards ? Node.DOCUMENT_POSITION_PRECEDING : Node.DOCUMENT_POSITION_FOLLOWING;
  // A date field has several stops of its own.
  if (target.matches('[type^=date]') || controls.some(other => target.compareDocumentPosition(other) & side))
    return false;
  return focus(controls.at(backwards ? -1 : 0));
}

const arrowGroups =
  '[role=menu], [role=tablist], [role=radiogroup], [role=group], [role=navigation], [role=alertdialog]';

/** The controls among which the arrow keys move from this one. Fields need their arrows, but for a search box. */
function groupOf(target: HTMLElement) {
  const group = target.matches('textarea, input:not([enterkeyhint=search])') ? null : target.closest(arrowGroups);
  return group ? controlsIn(group) : [];
}

function beside(target: HTMLElement, step: 1 | -1) {
  const controls = target.matches('input') ? [] : groupOf(target);
  return controls[controls.indexOf(target) + step];
}

/** The nearest control above or below. Where the group is one line, the one beside it. */
function inNextRow(target: HTMLElement, step: 1 | -1) {
  const controls = groupOf(target);
  const from = target.getBoundingClientRect();
  const offsets = controls.map(control => {
    const { top, left } = control.getBoundingClientRect();
    return { control, down: Math.round(top - from.top), across: Math.abs(left - from.left) };
  });
  if (offsets.every(({ down }) => down === 0)) return beside(target, step);
  // A search box stays in place while its list scrolls, so its position says nothing.
  const next = controls[controls.indexOf(target) + step];
  if (target.matches('input') || next?.matches('input')) return next;
  return offsets
    .filter(({ control, down }) => down * step > 0 && !control.matches('input'))
    .sort((one, other) => (one.down - other.down) * step || one.across - other.across)[0]?.control;
}

function scrollerAround(element: Element | null): Element | undefined {
  if (!element) return undefined;
  const scrolls =
    element.scrollHeight > element.clientHeight && /auto|scroll/.test(getComputedStyle(element).overflowY);
  return scrolls ? element : scrollerAround(element.parentElement);
}

/** Scrolls the screen's content from outside it, where the browser would scroll nothing. Returns whether it did. */
function scrollContent(from: Element, distance: number) {
  if (scrollerAround(from)) return false;
  // In a low window, what is fixed above a list can reach past the middle.
  const content = [0.5, 0.7, 0.9]
    .map(down => scrollerAround(document.elementFromPoint(innerWidth / 2, innerHeight * down)))
    .find(Boolean);
  content?.scrollBy(0, distance);
  return content !== undefined;
}

const lineHeight = 40;

/** A new screen has the focus in its header. */
const scrollByKey = (target: HTMLElement, distance: number) =>
  !target.matches('input, textarea') && scrollContent(target, distance);

// A wide window shows the screen as a column in its middle. The wheel scrolls that column from the margins too.
document.addEventListener(
  'wheel',
  ({ target, deltaY, ctrlKey }) => ctrlKey || scrollContent(target as Element, deltaY),
  { capture: true, passive: true },
);
