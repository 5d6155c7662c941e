/** Encodes at once: `toBlob` waits until the browser is idle, and the form's button would wait with it. */
export async function smallCopy(uri: string, maxWidth: number, quality: number) {
  const picture = Object.assign(new Image(), { src: uri });
  await picture.decode();
  const width = Math.min(picture.naturalWidth, maxWidth);
  const height = Math.max(1, Math.round((picture.naturalHeight * width) / picture.naturalWidth));
  const canvas = Object.assign(document.createElement('canvas'), { width, height });
  const pen = canvas.getContext('2d')!;
  // What is transparent would turn black.
  pen.fillStyle = 'white';
  pen.fillRect(0, 0, width, height);
  pen.imageSmoothingQuality = 'high';
  pen.drawImage(picture, 0, 0, width, height);
  return canvas.toDataURL('image/jpeg', quality);
}
