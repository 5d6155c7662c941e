import { readFileSync } from 'node:fs';
import { create, type Font, type GlyphRun } from 'fontkit';

function open(family: 'Sans' | 'Emoji', weight: string): Font {
  const file = import.meta.resolve(
    `@expo-google-fonts/noto-${family.toLowerCase()}/${weight}/Noto${family}_${weight}.ttf`,
  );
  const font = create(readFileSync(new URL(file))) as Font;
  const layout = font.layout.bind(font);
  font.layout = (text: string) => (/^[\d.,:+-]+ ?$/.test(text) ? layOutNumber(font, text) : layout(text));
  return font;
}

/** Numbers need no shaping, which would take most of the time of a long list: few of them repeat, so no cache helps. */
function layOutNumber(font: Font, text: string) {
  const glyphs = font.glyphsForString(text);
  const positions = glyphs.map(glyph => ({ xAdvance: glyph.advanceWidth, yAdvance: 0, xOffset: 0, yOffset: 0 }));
  const run = {
    glyphs,
    positions,
    // The PDF library scales the positions before it reads this.
    get advanceWidth() {
      return positions.reduce((width, { xAdvance }) => width + xAdvance, 0);
    },
  };
  return run as GlyphRun;
}

/** Noto Sans has the letters of Hindi and Marathi too, which names and messages are written in. */
export const fonts = {
  regular: open('Sans', '400Regular'),
  bold: open('Sans', '700Bold'),
  emoji: open('Emoji', '400Regular'),
};
