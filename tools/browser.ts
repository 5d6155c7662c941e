import { execFileSync } from 'node:child_process';
import { findBrowser } from '../tests/browser.ts';

/** The journeys need Chromium or Chrome. Where there is none, the system's packages or the test library bring it. */
const run = (command: string, ...words: string[]) => execFileSync(command, words, { stdio: 'inherit' });

if (!findBrowser()) {
  console.log('Installing Chromium …');
  try {
    run('apt-get', 'update', '-qq');
    run('apt-get', 'install', '-y', '-qq', 'chromium');
  } catch {
    run('playwright-core', 'install', 'chromium');
  }
}
