const hoursPastNoon = new Date().getUTCHours() - 12;

/**
 * The time zone of tests that run on the real clock: one in which it is noon now, so that no midnight passes during a
 * test. Child processes inherit it. Such names count backwards: Etc/GMT+5 is five hours behind.
 */
export const testZone = (process.env.TEST_TIME_ZONE ??= `Etc/GMT${hoursPastNoon < 0 ? '' : '+'}${hoursPastNoon}`);
