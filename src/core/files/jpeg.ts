const SOI = 0xd8
const EOI = 0xd9
const SOS = 0xda
const TEM = 0x01
const APP1 = 0xe1
const APP13 = 0xed
const COM = 0xfe
const ORIENTATION = 0x0112

type Bytes = Uint8Array<ArrayBuffer>

export const isJpeg = (bytes: Uint8Array): boolean => bytes.length > 3 && bytes[0] === 0xff && bytes[1] === SOI

/**
 * Takes the camera's notes, places, previews and comments out of a photo; only its orientation stays, so that it still
 * stands upright. Works on the bytes as they are, and gives back the very same ones when they are no JPEG or anything
 * about them is unexpected.
 */
export function stripJpegMetadata(bytes: Bytes): Bytes {
  if (!isJpeg(bytes) || bytes.length < 6) return bytes
  const kept: Uint8Array[] = [bytes.subarray(0, 2)]
  let oriented = false
  let at = 2
  while (at + 4 <= bytes.length) {
    const marker = bytes[at + 1] as number
    if (bytes[at] !== 0xff) return bytes
    if (marker === SOS || marker === EOI) {
      kept.push(bytes.subarray(at))
      return join(kept)
    }
    if (marker === 0xff) {
      at += 1
      continue
    }
    if (marker === TEM || (marker >= 0xd0 && marker <= 0xd7)) {
      kept.push(bytes.subarray(at, at + 2))
      at += 2
      continue
    }
    const length = ((bytes[at + 2] as number) << 8) | (bytes[at + 3] as number)
    const end = at + 2 + length
    if (length < 2 || end > bytes.length) return bytes
    if (marker === APP1) {
      const orientation = oriented ? null : exifOrientation(bytes, at + 4, end)
      if (orientation !== null && orientation >= 2 && orientation <= 8) {
        kept.push(orientationOnly(orientation))
        oriented = true
      }
    } else if (marker !== APP13 && marker !== COM) {
      kept.push(bytes.subarray(at, end))
    }
    at = end
  }
  return bytes
}

function join(parts: Uint8Array[]): Bytes {
  const whole = new Uint8Array(parts.reduce((length, part) => length + part.length, 0))
  let at = 0
  for (const part of parts) {
    whole.set(part, at)
    at += part.length
  }
  return whole
}

/** An Exif block, big-endian, with the orientation as its one entry. */
const orientationOnly = (value: number) =>
  // biome-ignore format: one field a line
  Uint8Array.of(
    0xff, APP1,
    0, 34,
    0x45, 0x78, 0x69, 0x66, 0, 0,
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

const EXIF = [0x45, 0x78, 0x69, 0x66, 0, 0]

/** The orientation that an Exif block between two positions tells, or null. It reads nothing outside of them. */
export function exifOrientation(bytes: Uint8Array, start: number, end: number): number | null {
  const tiff = start + EXIF.length
  if (tiff + 8 > Math.min(end, bytes.length)) return null
  if (EXIF.some((byte, place) => bytes[start + place] !== byte)) return null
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
