const extensions: Record<string, string> = {
  'application/pdf': '.pdf',
  'image/jpeg': '.jpg',
  'image/png': '.png',
};

/** A file name that is valid on every system. PDFs and pictures get their type's extension; other files keep theirs. */
export function fileName(name: string, type: string): string {
  const ending = type in extensions ? /\.(pdf|jpe?g|png)$/i : /\.\w+$/;
  const extension = extensions[type] ?? ending.exec(name)?.[0] ?? '';
  const stem = name
    .replace(ending, '')
    .replace(/[\\/:*?"<>|\p{Cc}]+/gu, '-')
    .replace(/^[.\s]+|[.\s]+$/g, '');
  return (Array.from(stem).slice(0, 60).join('') || 'File') + extension;
}
