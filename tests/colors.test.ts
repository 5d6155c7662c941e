import assert from 'node:assert/strict';
import { test } from 'node:test';
import { ink, surface } from '../app/common/theme/colors.ts';
import { palette } from '../protocol/palette.ts';
import { roleOf } from '../server/core/society/roles.ts';

/** Relative luminance of "#RRGGBB", as WCAG defines it. */
function luminance(color: string) {
  const [red, green, blue] = [1, 3, 5].map(at => {
    const value = parseInt(color.slice(at, at + 2), 16) / 255;
    return value <= 0.04045 ? value / 12.92 : ((value + 0.055) / 1.055) ** 2.4;
  });
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}

test('our own colours carry their text at 4.5:1', () => {
  const texts = [...Object.values(ink), ...Object.values(palette)];
  const pairs = [
    ...Object.values(roleOf).map(role => [role.color, '#FFFFFF']),
    ...texts.flatMap(text => Object.values(surface).map(background => [text, background])),
  ];
  const isReadable = ([dark, light]: string[]) => (luminance(light) + 0.05) / (luminance(dark) + 0.05) >= 4.5;
  assert.deepEqual(
    pairs.filter(pair => !isReadable(pair)),
    [],
  );
});
