/** The colours of statuses and kinds. Each carries white text, and reads as text on a light ground, at 4.5:1 or more. */
export const palette = {
  green: '#1E7B45',
  amber: '#A05608',
  red: '#C8102E',
  blue: '#2563A8',
  indigo: '#4553B0',
  purple: '#7A4BB0',
  teal: '#00695C',
  grey: '#5F6472',
  dark: '#33374E',
};
