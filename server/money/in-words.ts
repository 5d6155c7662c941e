const small =
  `One Two Three Four Five Six Seven Eight Nine Ten Eleven Twelve Thirteen Fourteen Fifteen Sixteen Seventeen
  Eighteen Nineteen`.split(/\s+/);
const tens = 'Twenty Thirty Forty Fifty Sixty Seventy Eighty Ninety'.split(' ');
const scales = Object.entries({ Crore: 1e7, Lakh: 1e5, Thousand: 1000, Hundred: 100 });

function wordsOf(count: number): string[] {
  if (!count) return [];
  if (count < 20) return [small[count - 1]];
  if (count < 100) return [tens[Math.floor(count / 10) - 2], ...wordsOf(count % 10)];
  const [name, size] = scales.find(([, size]) => count >= size)!;
  return [...wordsOf(Math.floor(count / size)), name, ...wordsOf(count % size)];
}

/** A positive amount of paise as an Indian receipt spells it out. */
export function inWords(paise: number) {
  const whole = wordsOf(Math.floor(paise / 100)).join(' ');
  const rest = wordsOf(paise % 100).join(' ');
  return `${[whole && `Rupees ${whole}`, rest && `${rest} Paise`].filter(Boolean).join(' and ')} Only`;
}
