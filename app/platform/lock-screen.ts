import { requireOptionalNativeModule } from 'expo';

/** Our own module in modules/lock-screen. Only Android has it: iOS never shows an app on a locked phone. */
const native = requireOptionalNativeModule<{ setShowWhenLocked(show: boolean): Promise<void> }>('LockScreen');

/** While this is on, anybody who holds the locked phone sees the app and can use it. */
export const setShowWhenLocked = async (show: boolean) => native?.setShowWhenLocked(show);
