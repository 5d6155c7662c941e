import { FEEDBACK_SAVE_URL, HELP_VIDEO_TUTORIAL } from '../../protocol/account/help.ts';
import { access } from '../scenarios/access.ts';

// It checks the session itself, because either kind will do.
access('anyone', FEEDBACK_SAVE_URL, 'none', { sample: () => ({ name: 'Dark mode', desc: 'For the night shift.' }) });
access('admin', HELP_VIDEO_TUTORIAL, 151);
