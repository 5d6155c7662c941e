/**
 * What an installation can set, each as an environment variable when the app is built or the server started.
 * The browser app of a society server needs no setting: its host is the one that served it.
 */
export const api_base_url = process.env.EXPO_PUBLIC_API_BASE_URL ?? globalThis.location?.origin ?? '';
export const storage_base_url = process.env.EXPO_PUBLIC_STORAGE_BASE_URL ?? `${api_base_url}/storage`;
export const website_base_url = process.env.EXPO_PUBLIC_WEBSITE_BASE_URL ?? `${api_base_url}/website`;
/** Without a web site the app is to be had from the society server, which serves it for the browser. */
const appAddress = process.env.EXPO_PUBLIC_WEBSITE_BASE_URL ?? `${api_base_url}/`;
export const android_store_link = process.env.EXPO_PUBLIC_ANDROID_STORE_LINK ?? appAddress;
export const ios_store_link = process.env.EXPO_PUBLIC_IOS_STORE_LINK ?? appAddress;
export const app_short_link = process.env.EXPO_PUBLIC_APP_SHORT_LINK ?? appAddress;
export const session_check_path = process.env.EXPO_PUBLIC_SESSION_CHECK_PATH ?? 'user/session/check';
/** The public key id of the card gateway's account. */
export const gateway_key_id = process.env.EXPO_PUBLIC_GATEWAY_KEY_ID ?? '';
/** How to reach the app's maker. What is empty is not shown. The number has its country code: "+91…". */
export const support_email = process.env.EXPO_PUBLIC_SUPPORT_EMAIL ?? '';
export const support_phone = process.env.EXPO_PUBLIC_SUPPORT_PHONE ?? '';
export const second_website_url = process.env.EXPO_PUBLIC_SECOND_WEBSITE_URL ?? '';
/** The site whose page "/watch?v=" plays a tutorial. */
export const video_site_url = process.env.EXPO_PUBLIC_VIDEO_SITE_URL ?? '';
