import { deleteFile, readBytes } from './files'

export const canRedraw = true

/** As in a browser. */
const LONGEST_SIDE = 4096

/**
 * A photo drawn anew as JPEG, with nothing in it but the picture. Null: the phone can't read it. The picker has written most
 * photos anew already.
 */
export async function redraw(uri: string, _bytes: Uint8Array<ArrayBuffer>): Promise<Uint8Array<ArrayBuffer> | null> {
  try {
    const { ImageManipulator, SaveFormat } = await import('expo-image-manipulator')
    let image = await ImageManipulator.manipulate(uri).renderAsync()
    const { width, height } = image
    if (Math.max(width, height) > LONGEST_SIDE) {
      const size = width > height ? { width: LONGEST_SIDE } : { height: LONGEST_SIDE }
      image = await ImageManipulator.manipulate(image).resize(size).renderAsync()
    }
    const copy = await image.saveAsync({ format: SaveFormat.JPEG, compress: 0.9 })
    const drawn = await readBytes(copy.uri)
    await deleteFile(copy.uri).catch(() => {})
    return drawn
  } catch {
    return null
  }
}
