const ORIENTATION = 0x0112
const NAME = [0x45, 0x78, 0x69, 0x66, 0, 0]

/**
 * The orientation that a camera's notes between two positions tell, or null. It reads nothing outside of them. JPEG files
 * put the name "Exif" before the notes, PNG and most WebP files don't.
 */
export function exifOrientation(bytes: Uint8Array, start: number, end: number): number | null {
  const tiff = NAME.every((byte, place) => bytes[start + place] === byte) ? start + NAME.length : start
  if (tiff + 8 > Math.min(end, bytes.length)) return null
  const order = String.fromCharCode(bytes[tiff] as number, bytes[tiff + 1] as number)
  if (order !== 'II' && order !== 'MM') return null

  const little = order === 'II'
  const view = new DataView(bytes.buffer, bytes.byteOffset, Math.min(end, bytes.length))
  const directory = tiff + view.getUint32(tiff + 4, little)
  if (directory + 2 > view.byteLength) return null
  const count = view.getUint16(directory, little)
  for (let entry = directory + 2; entry < directory + 2 + count * 12; entry += 12) {
    if (entry + 12 > view.byteLength) return null
    if (view.getUint16(entry, little) === ORIENTATION) return view.getUint16(entry + 8, little)
  }
  return null
}

/** Whether a photo with this orientation would lie or stand on its head without a word of it. */
export const isTurned = (orientation: number | null): orientation is number =>
  orientation !== null && orientation >= 2 && orientation <= 8

/** Notes, big-endian, with the orientation as their one entry. */
export const orientationOnly = (value: number): Bytes =>
  // biome-ignore format: one field a line
  Uint8Array.of(
    0x4d, 0x4d,
    0, 42,
    0, 0, 0, 8,
    0, 1,
    0x01, 0x12,
    0, 3,
    0, 0, 0, 1,
    0, value,
    0, 0,
    0, 0, 0, 0,
  )

export type Bytes = Uint8Array<ArrayBuffer>

export function joinBytes(parts: Uint8Array[]): Bytes {
  const whole = new Uint8Array(parts.reduce((length, part) => length + part.length, 0))
  let at = 0
  for (const part of parts) {
    whole.set(part, at)
    at += part.length
  }
  return whole
}

export const isTextAt = (bytes: Uint8Array, at: number, text: string): boolean =>
  [...text].every((letter, place) => bytes[at + place] === letter.charCodeAt(0))
