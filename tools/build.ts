import { execFileSync } from 'node:child_process';
import { cpSync, existsSync, readdirSync, readFileSync, renameSync, rmSync, statSync, writeFileSync } from 'node:fs';

/** Builds the browser app, unless it was built with these settings and is newer than its sources. */
const sources = ['app', 'protocol', 'public', 'app.config.ts', 'metro.config.cjs', 'package-lock.json'];
const built = statSync('dist/web/index.html', { throwIfNoEntry: false })?.mtimeMs ?? 0;

const mark = 'dist/settings';
const settings = Object.entries(process.env)
  .filter(([name]) => name.startsWith('EXPO_PUBLIC_'))
  .map(([name, value]) => `${name}=${value}`)
  .toSorted()
  .join('\n');
const hasNewSettings = settings !== (existsSync(mark) ? readFileSync(mark, 'utf8') : '');

const lastModified = (path: string): number => {
  const found = statSync(path);
  return found.isDirectory()
    ? Math.max(found.mtimeMs, ...readdirSync(path).map(name => lastModified(`${path}/${name}`)))
    : found.mtimeMs;
};

if (hasNewSettings || Math.max(...sources.map(lastModified)) > built) {
  console.log('Building the browser app …');
  // The bundler's cache still holds the previous build's settings.
  const clear = hasNewSettings ? ['--clear'] : [];
  execFileSync('expo', ['export', '--platform', 'web', '--output-dir', 'dist/new', ...clear], {
    stdio: ['ignore', 'ignore', 'inherit'],
    // Expo would hear of each build, and its file for that fails a user without a home, as services have.
    env: { ...process.env, EXPO_NO_TELEMETRY: '1' },
  });
  preloadIcons();
  // Whoever has the app open still needs the files of the build before, which have other names. Older ones go.
  const dayBefore = built - 24 * 60 * 60 * 1000;
  const filter = (path: string) => lastModified(path) > dayBefore;
  if (built) cpSync('dist/web', 'dist/new', { recursive: true, force: false, preserveTimestamps: true, filter });
  rmSync('dist/web', { recursive: true, force: true });
  renameSync('dist/new', 'dist/web');
  writeFileSync(mark, settings);
}

/** Icons are blank without their font. Texts are not, and on a slow connection their fonts would hold up the script. */
function preloadIcons() {
  const page = 'dist/new/index.html';
  const links = readdirSync('dist/new/assets', { recursive: true, encoding: 'utf8' })
    .filter(path => /\bFeather\.\w+\.ttf$/.test(path))
    .map(path => `<link rel="preload" as="font" crossorigin href="/assets/${path.replaceAll('\\', '/')}">`);
  writeFileSync(page, readFileSync(page, 'utf8').replace('</head>', `${links.join('')}</head>`));
}
