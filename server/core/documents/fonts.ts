import { readFileSync } from 'node:fs';
import { create, type Font, type GlyphRun } from 'fontkit';

function open(family: string, weight: string): Font {
  const name = family.toLowerCase().replace(' ', '-');
  const file = import.meta.resolve(
    `@expo-google-fonts/noto-${name}/${weight}/Noto${family.replace(' ', '')}_${weight}.ttf`,
  );
  const font = create(readFileSync(new URL(file))) as Font;
  const layout = font.layout.bind(font);
  const layOutText = family === 'Sans Bengali' ? (word: string) => layOutBengali(layout, word) : layout;
  font.layout = (text: string) => (/^[\d.,:+-]+ ?$/.test(text) ? layOutNumber(font, text) : layOutText(text));
  return font;
}

/**
 * The library applies the font's rules for one syllable across two, which turns Mohan into "Mohna" and Anirban into
 * "Arniban". A non-joiner keeps the syllables apart. The library makes a blank of it, left out here: words have none.
 */
function layOutBengali(layout: Font['layout'], word: string) {
  const run = layout(word.replace(/(?<=[^\u0981-\u0983\u09cd\u200c\u200d])(?=\p{L})/gu, '\u200c'));
  const isLetter = run.glyphs.map(({ codePoints }) => codePoints[0] !== 0x20);
  run.glyphs = run.glyphs.filter((_, at) => isLetter[at]);
  run.positions = run.positions.filter((_, at) => isLetter[at]);
  return run;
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

/** Names and messages are written in these too. Noto Sans itself has Latin and Devanagari. */
const scripts = ['Bengali', 'Gujarati', 'Gurmukhi', 'Kannada', 'Malayalam', 'Oriya', 'Tamil', 'Telugu'];
const inEachScript = (usual: string, weight: string) => ({
  [usual]: open('Sans', weight),
  ...Object.fromEntries(scripts.map(script => [`${usual} ${script}`, open(`Sans ${script}`, weight)])),
});
export const fonts: Record<string, Font> = {
  ...inEachScript('regular', '400Regular'),
  ...inEachScript('bold', '700Bold'),
  emoji: open('Emoji', '400Regular'),
};

const emoji = String.raw`(?:\p{RGI_Emoji}|[\p{Extended_Pictographic}--[©®™]])+`;
const words = ['Devanagari', ...scripts].map(script => String.raw`\p{sc=${script}}[\p{sc=${script}}\u200c\u200d]*`);
const special = new RegExp(`(${[emoji, ...words].join('|')})`, 'v');

/** A line's runs of letters, each with the font that has them. Each script has to be laid out by itself. */
export function runsOf(line: string, usual: 'regular' | 'bold') {
  const names = ['emoji', usual, ...scripts.map(script => `${usual} ${script}`)];
  const fontWith = (letter: number) => names.find(name => fonts[name].hasGlyphForCodePoint(letter)) ?? usual;
  return line
    .split(special)
    .map((run, at) => ({ run, font: at % 2 ? fontWith(run.codePointAt(0)!) : usual }))
    .filter(({ run }) => run);
}
