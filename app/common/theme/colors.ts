import { palette } from '../../../protocol/palette.ts';

// The colours that blocks use beside those of the role's theme. A test keeps them readable.

/** For text on any of `surface`, and as the fill behind white text. */
export const ink = {
  strong: '#22263A',
  normal: '#3C485E',
  muted: '#5F6472',
  danger: palette.red,
};

export const surface = {
  card: '#FFFFFF',
  page: '#FAFAFA',
  /** Behind cards, bars and pictures. */
  shaded: '#F0F0F5',
};

/** Between the rows of a list or a card. */
export const divider = '#EAE9EF';
