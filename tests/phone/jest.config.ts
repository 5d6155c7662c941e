import { createRequire } from 'node:module';
import { join } from 'node:path';
import type { Config } from 'jest';
import { testZone } from '../../server/testing-zone.ts';

// The phone is in its server's time zone, whatever the machine's is.
process.env.TZ = testZone;
// With "production", which some machines set for everything, the address of a server would be compiled into the app.
process.env.NODE_ENV = 'test';

const { resolve } = createRequire(import.meta.url);

/** The tests are named *.phone.ts, so that `node --test` leaves them alone. Each file starts the app anew. */
const project = (platform: string) => ({
  preset: `jest-expo/${platform}`,
  rootDir: join(import.meta.dirname, '../..'),
  roots: ['<rootDir>/tests/phone'],
  testMatch: ['**/*.phone.ts'],
  setupFilesAfterEnv: ['<rootDir>/tests/phone/setup.ts'],
  transform: {
    '\\.[jt]sx?$': [
      resolve('babel-jest'),
      {
        presets: [resolve('expo/internal/babel-preset')],
        plugins: [resolve('@babel/plugin-transform-dynamic-import')],
        caller: { name: 'metro', bundler: 'jest', platform },
      },
    ] as [string, Record<string, unknown>],
  },
});

export default {
  projects: [project('android'), project('ios')],
  // With an empty cache, the first test that enters a role also compiles its app.
  testTimeout: 180_000,
  passWithNoTests: false,
} satisfies Config;
