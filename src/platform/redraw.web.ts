/** Only a page can: unit tests have none. */
export const canRedraw = typeof document !== 'undefined'

/** Some browsers draw nothing larger. */
const LONGEST_SIDE = 4096

/** Browsers know a picture by its first bytes, but one that is written as text only by its type. */
const TEXT = { type: 'image/svg+xml' }
const LESS_THAN = 0x3c

/** A photo drawn anew as JPEG, with nothing in it but the picture. Null: the browser can't draw it. */
export async function redraw(_uri: string, bytes: Uint8Array<ArrayBuffer>): Promise<Uint8Array<ArrayBuffer> | null> {
  const address = URL.createObjectURL(new Blob([bytes], bytes[0] === LESS_THAN ? TEXT : {}))
  try {
    const image = new Image()
    image.src = address
    await image.decode()
    const { naturalWidth: width, naturalHeight: height } = image
    const scale = Math.min(1, LONGEST_SIDE / Math.max(width, height))
    const canvas = document.createElement('canvas')
    canvas.width = Math.round(width * scale)
    canvas.height = Math.round(height * scale)
    const pen = canvas.getContext('2d')
    if (!pen || canvas.width === 0 || canvas.height === 0) return null
    // What is see-through would become black.
    pen.fillStyle = 'white'
    pen.fillRect(0, 0, canvas.width, canvas.height)
    pen.drawImage(image, 0, 0, canvas.width, canvas.height)
    const drawn = await new Promise<Blob | null>((done) => canvas.toBlob(done, 'image/jpeg', 0.9))
    return drawn && new Uint8Array(await drawn.arrayBuffer())
  } catch {
    return null
  } finally {
    URL.revokeObjectURL(address)
  }
}
