import { type Bytes, exifOrientation, isTextAt, isTurned, joinBytes, orientationOnly } from './exif'

const SOI = 0xd8
const EOI = 0xd9
const SOS = 0xda
const TEM = 0x01
const APP1 = 0xe1
const APP2 = 0xe2
const APP11 = 0xeb
const APP13 = 0xed
const COM = 0xfe
/** Where the photo comes from, what was done with it, and words about it. */
const NOTES = [APP11, APP13, COM]
const EXIF = Uint8Array.of(0xff, APP1, 0, 34, 0x45, 0x78, 0x69, 0x66, 0, 0)

export const isJpeg = (bytes: Uint8Array): boolean => bytes.length > 3 && bytes[0] === 0xff && bytes[1] === SOI

const isRestart = (marker: number) => marker >= 0xd0 && marker <= 0xd7

/**
 * Takes the camera's notes, places, previews and comments out of a photo, and whatever follows its end: phones put a short
 * film or a second picture there, with notes of their own. Only its orientation stays, so that it still stands upright. Works
 * on the bytes as they are, and gives back the very same ones when they are no JPEG or anything about them is unexpected.
 */
export function stripJpegMetadata(bytes: Bytes): Bytes {
  if (!isJpeg(bytes) || bytes.length < 6) return bytes
  const kept: Uint8Array[] = [bytes.subarray(0, 2)]
  let oriented = false
  let at = 2
  while (at + 2 <= bytes.length) {
    const marker = bytes[at + 1] as number
    if (bytes[at] !== 0xff) return bytes
    if (marker === EOI) {
      kept.push(bytes.subarray(at, at + 2))
      return joinBytes(kept)
    }
    if (marker === 0xff) {
      at += 1
      continue
    }
    if (marker === TEM || isRestart(marker)) {
      kept.push(bytes.subarray(at, at + 2))
      at += 2
      continue
    }
    if (at + 4 > bytes.length) return bytes
    const length = ((bytes[at + 2] as number) << 8) | (bytes[at + 3] as number)
    const end = at + 2 + length
    if (length < 2 || end > bytes.length) return bytes
    if (marker === SOS) {
      const next = endOfScan(bytes, end)
      kept.push(bytes.subarray(at, next))
      // Cut off within the picture: what there is of it can be seen.
      if (next === bytes.length) return joinBytes(kept)
      at = next
      continue
    }
    if (marker === APP1) {
      const orientation = oriented ? null : exifOrientation(bytes, at + 4, end)
      if (isTurned(orientation)) {
        kept.push(EXIF, orientationOnly(orientation))
        oriented = true
      }
    } else if (!NOTES.includes(marker) && !isListOfOthers(bytes, at)) {
      kept.push(bytes.subarray(at, end))
    }
    at = end
  }
  return bytes
}

/** Where the picture's own data stops. In it a marker's first byte is followed by a zero, so that none begins there. */
function endOfScan(bytes: Bytes, from: number): number {
  for (let at = bytes.indexOf(0xff, from); at !== -1; at = bytes.indexOf(0xff, at + 1)) {
    const next = bytes[at + 1]
    if (next !== undefined && next !== 0 && next !== 0xff && !isRestart(next)) return at
  }
  return bytes.length
}

/** Says where in the file the pictures stand that follow this one. They go. */
const isListOfOthers = (bytes: Bytes, at: number) => bytes[at + 1] === APP2 && isTextAt(bytes, at + 4, 'MPF\0')
