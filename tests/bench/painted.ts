import type { Page } from 'playwright-core';

/** Waits until the page has painted this text, and returns that moment. The test library's own waiting is too coarse. */
export const paintedAt = (page: Page, text: string) =>
  page.evaluate(async text => {
    const start = Date.now();
    do {
      if (Date.now() - start > 10_000) throw new Error(`"${text}" did not come.`);
      await new Promise(requestAnimationFrame);
    } while (!document.querySelector('#root')!.textContent.includes(text));
    await new Promise(afterPaint => setTimeout(afterPaint));
    return Date.now();
  }, text);
