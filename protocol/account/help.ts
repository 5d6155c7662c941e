import { post, type ApiResponse, type DataResponse } from '../endpoint.ts';
import { api_base_url } from '../settings.ts';

/** `image` is a full address, `video_id` the video's id on the video site. */
export type HelpVideo = { name: string; image: string; video_id: string };
/** A subject and a message to the app's maker. */
export type Feedback = { name?: string; desc?: string };

export const HELP_VIDEO_TUTORIAL = post<{}, DataResponse<HelpVideo[]>>('help/video/tutorial', { as: 'form' });
/** Takes a membership's token too. */
export const FEEDBACK_SAVE_URL = post<Feedback & { token?: string }, ApiResponse>('feedback/save', {
  roles: ['user'],
  by: 'person',
});
/** The double slash is part of the path on the server. */
export const MANUAL_URL = `${api_base_url}//admin.pdf`;
