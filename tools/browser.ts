import { execFileSync } from 'node:child_process';
import { findBrowser } from '../tests/browser.ts';

/** The journeys need Chromium or Chrome. If there is none, install it with apt or with the test library. */
const run = (command: string, ...args: string[]) => execFileSync(command, args, { stdio: 'inherit' });

if (!findBrowser()) {
  console.log('Installing Chromium …');
  try {
    run('apt-get', 'update', '-qq');
    run('apt-get', 'install', '-y', '-qq', 'chromium');
  } catch {
    run('playwright-core', 'install', 'chromium');
  }
}
