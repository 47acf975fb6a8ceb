import { type Bytes, exifOrientation, isTextAt, isTurned, joinBytes, orientationOnly } from './exif'

const PICTURE = /^(VP8 |VP8L|ALPH|ICCP|ANIM|ANMF)$/
const HEAD = 12
/** In the flags of a picture's "VP8X" part. */
const [HAS_EXIF, HAS_XMP] = [0x08, 0x04]

export const isWebp = (bytes: Uint8Array): boolean => isTextAt(bytes, 0, 'RIFF') && isTextAt(bytes, 8, 'WEBP')

/**
 * Takes notes, places and texts out of a WebP, and whatever follows its end; only a turned picture's orientation stays.
 * Gives back the very same bytes when anything about them is unexpected.
 */
export function stripWebpMetadata(bytes: Bytes): Bytes {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.length)
  const whole = 8 + view.getUint32(4, true)
  if (whole > bytes.length) return bytes
  const kept: Uint8Array[] = [bytes.slice(0, HEAD)]
  let flags: Uint8Array | undefined
  let turned: number | undefined
  let at = HEAD
  while (at < whole) {
    const end = at + 8 + (at + 8 <= whole ? view.getUint32(at + 4, true) : whole)
    if (end > whole) return bytes
    const name = String.fromCharCode(...bytes.subarray(at, at + 4))
    // Parts of an odd length are followed by one byte more.
    const next = end + (end & 1)
    if (name === 'VP8X') {
      flags = bytes.slice(at, next)
      kept.push(flags)
    } else if (PICTURE.test(name)) kept.push(bytes.subarray(at, next))
    const orientation = name === 'EXIF' ? exifOrientation(bytes, at + 8, end) : null
    if (isTurned(orientation)) turned ??= orientation
    at = next
  }
  if (flags?.[8] !== undefined) {
    flags[8] &= ~(HAS_EXIF | HAS_XMP)
    if (turned !== undefined) {
      flags[8] |= HAS_EXIF
      const notes = orientationOnly(turned)
      kept.push(Uint8Array.of(0x45, 0x58, 0x49, 0x46, notes.length, 0, 0, 0), notes)
    }
  }
  const stripped = joinBytes(kept)
  new DataView(stripped.buffer).setUint32(4, stripped.length - 8, true)
  return stripped
}
