/** The app's version, as its requests tell it. `app.config.ts` reads it too, without a build: so no types here. */
export const appVersion = '4.7';
