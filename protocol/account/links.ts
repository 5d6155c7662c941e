import { android_store_link, api_base_url, app_short_link, ios_store_link, website_base_url } from '../settings.ts';

// The web site and the app's store links.
export const WEBSITE_URL = `${website_base_url}/`;
/** False where the society server's own plain pages stand in for a web site. */
export const hasWebsite = website_base_url !== `${api_base_url}/website`;
export const REQUEST_DEMO_URL = `${website_base_url}/request-demo`;
export const ORVELLA_ANDROID_APP_LINK = android_store_link;
export const ORVELLA_IOS_APP_LINK = ios_store_link;
export const ORVELLA_APP_LINK = app_short_link;
