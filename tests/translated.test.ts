import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { choose, openJourney, sees, tap } from './browser.ts';

const { phoneOf, close, ...make } = await openJourney();
after(close);

/** Runs in the page. Like a browser's translator, it puts an element in place of each text that React has drawn. */
function translate() {
  const walker = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
  const texts: Text[] = [];
  while (walker.nextNode()) texts.push(walker.currentNode as Text);
  for (const text of texts) {
    const translation = document.createElement('font');
    translation.textContent = text.data;
    text.replaceWith(translation);
  }
}

test('in a page that the browser has translated, a field is named anew when another value is asked for', async () => {
  const page = await phoneOf(make.person());
  await tap(page, 'Connect', 'Create New Building');
  await sees(page, 'Building Name');
  await page.evaluate(translate);
  await choose(page, 'Type', 'Society (Single Floor)');
  await sees(page, 'Society Name');
  assert.deepEqual(page.faults, []);
});
