const extensions: Record<string, string> = {
  'application/pdf': '.pdf',
  'image/jpeg': '.jpg',
  'image/png': '.png',
  'image/gif': '.gif',
  'image/webp': '.webp',
  'text/csv': '.csv',
  'application/msword': '.doc',
  'application/vnd.openxmlformats-officedocument.wordprocessingml.document': '.docx',
  'application/vnd.ms-excel': '.xls',
  'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet': '.xlsx',
  'application/vnd.ms-powerpoint': '.ppt',
  'application/vnd.openxmlformats-officedocument.presentationml.presentation': '.pptx',
  'application/vnd.oasis.opendocument.text': '.odt',
  'application/vnd.oasis.opendocument.spreadsheet': '.ods',
  'application/vnd.oasis.opendocument.presentation': '.odp',
};

/** The MIME type of a stored file, by the extension in its name or address. */
export function typeOfFile(address: string): string {
  const extension = /\.\w+$/.exec(address.split(/[?#]/)[0])?.[0].toLowerCase().replace('jpeg', 'jpg');
  return Object.keys(extensions).find(type => extensions[type] === extension) ?? 'application/octet-stream';
}

/** A file name that is valid on every system. Pictures and documents get their type's extension; other files keep theirs. */
export function fileName(name: string, type: string): string {
  const ending = type in extensions ? /\.(pdf|jpe?g|png|gif|webp|csv|docx?|xlsx?|pptx?|od[tsp])$/i : /\.\w+$/;
  // Phones often report one office format for another, so there the name knows better than the type.
  const office = /^(image\/|application\/pdf)/.test(type)
    ? undefined
    : /\.(csv|docx?|xlsx?|pptx?|od[tsp])$/i.exec(name)?.[0];
  const extension = office ?? extensions[type] ?? ending.exec(name)?.[0] ?? '';
  const stem = name
    .replace(ending, '')
    .replace(/[\\/:*?"<>|\p{Cc}]+/gu, '-')
    .replace(/^[.\s]+|[.\s]+$/g, '');
  return (Array.from(stem).slice(0, 60).join('') || 'File') + extension;
}
