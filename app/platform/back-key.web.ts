/**
 * The browser's back button is the back key. Each press uses up one history entry, so the app adds an entry for each
 * press that it will handle. It adds them in advance, because a browser skips entries added between two presses. All
 * have the same address; each stores how many are below it, which survives a reload.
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

/** Goes back to the page before the app, if there is one. It waits until this press has added its history entries. */
export const exitApp = () => void setTimeout(() => history.go(-below() - 1));
