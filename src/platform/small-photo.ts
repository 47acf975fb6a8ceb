/** A copy of a photo for lists, so many points wide: a file of its own. Null where the phone can't read the photo. */
export async function smallPhoto(uri: string, width: number): Promise<{ uri: string; type: string } | null> {
  try {
    const { ImageManipulator, SaveFormat } = await import('expo-image-manipulator')
    const image = await ImageManipulator.manipulate(uri).resize({ width }).renderAsync()
    const copy = await image.saveAsync({ format: SaveFormat.JPEG, compress: 0.7 })
    return { uri: copy.uri, type: 'image/jpeg' }
  } catch {
    return null
  }
}
