/** Keeps phones' browsers from doing what suits a page and harms an app. */

document.head.appendChild(document.createElement('style')).textContent = `
  /* Pulling a screen down from its top would load the whole app anew, and lose what was typed. */
  html, body { overscroll-behavior-y: none; }
  /* Only iPhones and iPads know a touch callout. They zoom into a field with smaller letters, and stay there. */
  @supports (-webkit-touch-callout: none) {
    input, textarea { font-size: 16px !important; }
  }`;

// Browsers from before 2023, without `Array.fromAsync`, don't tell that a file chooser was closed without a choice, and a
// form would wait for it forever. The chooser covers the page, so the next touch or click tells, but not the second half of
// a double click. Newer ones are left alone, because a second tap before the chooser is open would lose the picture.
if (!('fromAsync' in Array))
  for (const press of ['touchstart', 'mousedown'] as const)
    addEventListener(
      press,
      ({ detail }) => {
        if (detail > 1) return;
        for (const chooser of document.querySelectorAll<HTMLInputElement>('input[type=file]'))
          if (!chooser.files!.length) chooser.dispatchEvent(new Event('cancel'));
      },
      true,
    );
