/*
 * Samples the download in its three shapes: without choices, members alone and vehicles alone.
 */
import { DOWNLOAD_MEMBER_URL } from '../../protocol/society/members.ts';
import { access } from '../scenarios/access.ts';

access('admin', DOWNLOAD_MEMBER_URL, [217, 218]);
access('admin', DOWNLOAD_MEMBER_URL, 217, { sample: () => ({ download: 'members', type: 'all' }) });
access('admin', DOWNLOAD_MEMBER_URL, 218, { sample: () => ({ download: 'vehicle', type: 'all' }) });
