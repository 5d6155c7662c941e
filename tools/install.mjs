// Runs on whatever Node the machine has, so it has no top-level await, which Node 12 can't read.
// Everything after it runs on the Node that is installed as a package. Not every version of it runs on Macs, and the `fetch`
// of Node 26 goes on using a provider's connection that has died.
// A shell remembers where it found `node`, so a script that runs this must go on with `npm run` or `env node`, not with `node`.
import { spawn } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';

// Below this, npm leaves out packages that the build needs.
if (parseInt(process.versions.node) < 18) {
  console.error(`Please install Node 20.19, 22.12 or newer. This is Node ${process.versions.node}.`);
  process.exit(1);
}

const mark = 'node_modules/.installed';
// npm itself copies the lock file there, by a script of package.json, so what was installed by hand counts, too.
const isInstalled = () => existsSync(mark) && readFileSync(mark, 'utf8') === readFileSync('package-lock.json', 'utf8');

if (!isInstalled()) {
  console.log('Installing packages …');
  // A variable that forbids scripts beats .npmrc. It also skips "pre" scripts, so `npm run server` has none.
  const npm = spawn('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error', '--ignore-scripts=false'], {
    stdio: 'inherit',
  });
  // After Ctrl-C npm would go on, and in the end delete its packages while the next start installs them.
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'])
    process.on(signal, () => {
      npm.kill('SIGKILL');
      process.exit(1);
    });
  npm.on('exit', () => {
    // The npm of Node 20 reports success also where it could not reach the registry.
    if (isInstalled()) return;
    console.error(
      'The packages could not be installed, see above. Please check that npm reaches its registry, that the disk has room and that this folder is yours, and try again.',
    );
    process.exit(1);
  });
}
