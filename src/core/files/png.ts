import { type Bytes, exifOrientation, isTextAt, isTurned, joinBytes, orientationOnly } from './exif'

const SIGNATURE = '\x89PNG\r\n\x1a\n'

/** What a picture may need besides its critical parts: see-through places, colours, the size of its points, movement. */
const NEEDED = /^([A-Z]...|tRNS|cHRM|gAMA|iCCP|sBIT|sRGB|cICP|mDCV|mDCv|cLLI|cLLi|bKGD|hIST|pHYs|sPLT|acTL|fcTL|fdAT)$/

export const isPng = (bytes: Uint8Array): boolean => isTextAt(bytes, 0, SIGNATURE)

/**
 * Takes notes, places, texts and dates out of a PNG, and whatever follows its end; only a turned picture's orientation
 * stays. Gives back the very same bytes when anything about them is unexpected.
 */
export function stripPngMetadata(bytes: Bytes): Bytes {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.length)
  const kept: Uint8Array[] = [bytes.subarray(0, SIGNATURE.length)]
  let at = SIGNATURE.length
  while (at + 12 <= bytes.length) {
    const end = at + 12 + view.getUint32(at)
    if (end > bytes.length) return bytes
    const name = String.fromCharCode(...bytes.subarray(at + 4, at + 8))
    if (NEEDED.test(name)) kept.push(bytes.subarray(at, end))
    if (name === 'IEND') return joinBytes(kept)
    const orientation = name === 'eXIf' ? exifOrientation(bytes, at + 8, end - 4) : null
    if (isTurned(orientation)) kept.push(chunk(name, orientationOnly(orientation)))
    at = end
  }
  return bytes
}

function chunk(name: string, data: Uint8Array): Uint8Array {
  const whole = new Uint8Array(data.length + 12)
  const view = new DataView(whole.buffer)
  view.setUint32(0, data.length)
  for (let place = 0; place < 4; place += 1) whole[4 + place] = name.charCodeAt(place)
  whole.set(data, 8)
  view.setUint32(data.length + 8, checksum(whole.subarray(4, data.length + 8)))
  return whole
}

/** The CRC-32 that ends each part of a PNG. */
function checksum(bytes: Uint8Array): number {
  let rest = ~0
  for (const byte of bytes) {
    rest ^= byte
    for (let bit = 0; bit < 8; bit += 1) rest = (rest >>> 1) ^ (rest & 1 ? 0xedb88320 : 0)
  }
  return ~rest >>> 0
}
