import { spawn } from 'node:child_process';

/** The society server and the app side by side; both reload as files are saved. */
const api = `http://127.0.0.1:${process.env.PORT ?? 4700}`;
const run = (command: string, args: string[], env: Record<string, string>) =>
  spawn(command, args, { stdio: 'inherit', env: { ...process.env, ...env } });

run('node', ['--watch', 'server/index.ts', '--demo'], { ALLOWED_ORIGIN: 'http://localhost:8081' });
run('expo', ['start', '--web'], { EXPO_PUBLIC_API_BASE_URL: api });
