import { ImageManipulator, SaveFormat } from 'expo-image-manipulator';

/** The address of a JPEG copy of a picture, upright and no wider than `maxWidth`; `quality` runs from 0 to 1. */
export async function smallCopy(uri: string, maxWidth: number, quality: number) {
  const small = await ImageManipulator.manipulate(uri, { maxWidth }).renderAsync();
  return (await small.saveAsync({ format: SaveFormat.JPEG, compress: quality })).uri;
}
