/**
 * The browser's back button is the back key. A press takes one entry off the browser's history, so the app keeps as many
 * entries there as it has a use for presses. They have to be there beforehand: a browser skips what a page adds between
 * two presses. All have the app's one address; each says how many of them lie below it, which outlives a reload.
 */
const below = () => Number(history.state?.below ?? 0);
let position = below();

export function onBackKey(press: () => void) {
  const onMove = () => {
    const isBack = below() < position;
    position = below();
    if (isBack) press();
  };
  addEventListener('popstate', onMove);
  return () => removeEventListener('popstate', onMove);
}

export function expectPresses(count: number) {
  while (below() < count) history.pushState({ below: below() + 1 }, '');
  position = below();
}

/** Goes to the page before the app, once all entries of this press are there. Without such a page the app stays. */
export const exitApp = () => void setTimeout(() => history.go(-below() - 1));
