// Runs on whatever Node the machine has. Everything after it runs on the Node that is installed as a package.
// A shell remembers where it found `node`, so a script that runs this must go on with `npm run`, not with `node`.
import { execSync } from 'node:child_process';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';

const wanted = readFileSync('package-lock.json', 'utf8');
const mark = 'node_modules/.installed';

if (!existsSync(mark) || readFileSync(mark, 'utf8') !== wanted) {
  console.log('Installing packages …');
  execSync('npm ci --no-audit --no-fund --loglevel=error', { stdio: 'inherit' });
  writeFileSync(mark, wanted);
}
