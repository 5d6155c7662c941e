import { format } from 'node:util';
import { afterAll, afterEach, expect } from '@jest/globals';
import { faults } from './native.ts';
import { serverAddress, stopServer } from './society.ts';

// Hermes, the phones' JavaScript engine, lacks these.
const iterator = Object.getPrototypeOf(Object.getPrototypeOf([].values()));
for (const helper of Object.getOwnPropertyNames(iterator)) Reflect.deleteProperty(iterator, helper);
Reflect.deleteProperty(Array.prototype, 'toSorted');
Reflect.deleteProperty(Array, 'fromAsync');
Reflect.deleteProperty(globalThis, 'Iterator');

// Responses arrive whenever the server sends them, as on a phone, so React must not expect `act` around every update.
Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: false });

// React logs its warnings here, and every error that an error boundary catches.
console.error = console.warn = (...parts) => {
  const message = format(...parts);
  // The route tree has such names on purpose: routing.ts decides between them, not React Navigation.
  if (message.startsWith('Found screens with the same name nested')) return;
  faults.push(message.split('\n', 6).join('\n'));
};
afterEach(() => expect(faults.splice(0)).toEqual([]));

afterAll(stopServer);

/** Jest waits for this before it loads a test file, and with it the app's settings. */
module.exports = async () => {
  process.env.EXPO_PUBLIC_API_BASE_URL = await serverAddress();
};
