import { type Bytes, isTextAt, joinBytes } from './exif'

const [PICTURE, EXTENSION, END] = [0x2c, 0x21, 0x3b]
const [TIMING, PROGRAM] = [0xf9, 0xff]
/** How often it plays, and its colours. All other programs leave notes, such as the place. */
const NEEDED = ['NETSCAPE2.0', 'ANIMEXTS1.0', 'ICCRGBG1012']

export const isGif = (bytes: Uint8Array): boolean => isTextAt(bytes, 0, 'GIF87a') || isTextAt(bytes, 0, 'GIF89a')

/**
 * Takes comments, notes and places out of a GIF, and whatever follows its end. It goes on moving as before. Gives back the very
 * same bytes when anything about them is unexpected.
 */
export function stripGifMetadata(bytes: Bytes): Bytes {
  let at = 13 + coloursAt(bytes, 10)
  const kept: Uint8Array[] = [bytes.subarray(0, at)]
  while (at < bytes.length) {
    const kind = bytes[at]
    if (kind === END) {
      kept.push(bytes.subarray(at, at + 1))
      return joinBytes(kept)
    }
    if (kind !== PICTURE && kind !== EXTENSION) return bytes
    const data = kind === PICTURE ? at + 11 + coloursAt(bytes, at + 9) : at + 2
    const end = endOfBlocks(bytes, data)
    if (end === null) return bytes
    const label = bytes[at + 1]
    const isNeeded = label === TIMING || (label === PROGRAM && NEEDED.some((name) => isTextAt(bytes, at + 3, name)))
    if (kind === PICTURE || isNeeded) kept.push(bytes.subarray(at, end))
    at = end
  }
  return bytes
}

/** How long the table of colours is that these flags announce. */
function coloursAt(bytes: Bytes, at: number): number {
  const flags = bytes[at] ?? 0
  return flags & 0x80 ? 3 << ((flags & 7) + 1) : 0
}

/** Data come in blocks, each behind its length, and an empty one ends them. Null: the file stops before. */
function endOfBlocks(bytes: Bytes, from: number): number | null {
  let at = from
  while (at < bytes.length) {
    const length = bytes[at] as number
    at += 1 + length
    if (length === 0) return at
  }
  return null
}
