// Draws the pictures of the app and the server: pictures/app/assets/icon.png.svg becomes app/assets/icon.png.
// What several of them share stands in shapes.svg.
import { spawnSync } from 'node:child_process';
import { globSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { chromium } from 'playwright-core';

const here = import.meta.dirname;
const home = join(here, '..');
const read = (name: string) => readFileSync(join(here, name), 'utf8');

const font = readFileSync(join(home, 'node_modules/@expo-google-fonts/roboto/700Bold/Roboto_700Bold.ttf'), 'base64');
const style = `<style>body { margin: 0 } @font-face { font-family: Roboto; src: url(data:font/ttf;base64,${font}) }</style>`;
const shapes = read('shapes.svg');

const found = spawnSync('which', ['chromium', 'google-chrome'], { encoding: 'utf8' }).stdout.split('\n')[0];
const browser = await chromium.launch({ executablePath: found });
const page = await browser.newPage({ viewport: { width: 1100, height: 2000 } });
for (const source of globSync('{app,server}/**/*.svg', { cwd: here })) {
  await page.setContent(style + shapes + read(source));
  await page.evaluate(() => document.fonts.ready);
  const path = join(home, source.replace('.svg', ''));
  await page.locator('body > svg').last().screenshot({ path, omitBackground: true });
}
await browser.close();
