import { execFileSync } from 'node:child_process';
import { readdirSync, statSync } from 'node:fs';

/** Builds the browser app, unless it is newer than everything that it is made of. */
const sources = ['app', 'protocol', 'app.json', 'package-lock.json'];
const built = statSync('dist/web/index.html', { throwIfNoEntry: false })?.mtimeMs ?? 0;

const timeOf = (path: string): number => {
  const found = statSync(path);
  return found.isDirectory()
    ? Math.max(found.mtimeMs, ...readdirSync(path).map(name => timeOf(`${path}/${name}`)))
    : found.mtimeMs;
};

if (Math.max(...sources.map(timeOf)) > built) {
  console.log('Building the browser app …');
  execFileSync('expo', ['export', '--platform', 'web', '--output-dir', 'dist/web'], {
    stdio: ['ignore', 'ignore', 'inherit'],
  });
}
