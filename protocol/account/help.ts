import { post } from '../endpoint.ts';
import { api_base_url } from '../settings.ts';

export const HELP_VIDEO_TUTORIAL = post('help/video/tutorial', { as: 'form' });
export const FEEDBACK_SAVE_URL = post('feedback/save', { roles: ['user'], by: 'person' });
/** The double slash is part of the path on the server. */
export const MANUAL_URL = `${api_base_url}//admin.pdf`;
