import { canRedraw, redraw } from '@/platform/redraw'
import type { Bytes } from './exif'
import { isGif, stripGifMetadata } from './gif'
import { isJpeg, stripJpegMetadata } from './jpeg'
import { isPng, stripPngMetadata } from './png'
import { isWebp, stripWebpMetadata } from './webp'

type Kind = { extension: string; type: string; is: (bytes: Uint8Array) => boolean; strip: (bytes: Bytes) => Bytes }

const JPEG: Kind = { extension: 'jpg', type: 'image/jpeg', is: isJpeg, strip: stripJpegMetadata }
const KINDS: Kind[] = [
  JPEG,
  { extension: 'png', type: 'image/png', is: isPng, strip: stripPngMetadata },
  { extension: 'webp', type: 'image/webp', is: isWebp, strip: stripWebpMetadata },
  // The private folders take no type of its own for it. Whoever shows it looks at the file.
  { extension: 'gif', type: 'image/jpeg', is: isGif, strip: stripGifMetadata },
]

/** What the private folders take. */
const MOST_BYTES = 25_000_000

export type CleanPhoto = { bytes: Bytes; extension: string; type: string }

/**
 * A photo without the camera's notes, ready to leave the phone, and what it really is: names and the picker's word may be those
 * of the file that it was made from. Kinds that can't be cleaned as they are, such as HEIC and AVIF, are drawn anew. Null: the
 * file shows no picture here, and must not go anywhere. One with more bytes than its folder takes is drawn anew as well.
 */
export async function cleanPhoto(uri: string, bytes: Bytes, most = MOST_BYTES): Promise<CleanPhoto | null> {
  const kind = KINDS.find(({ is }) => is(bytes))
  const stripped = kind?.strip(bytes)
  // The very same bytes: something about them is unexpected.
  const clean = kind && stripped && stripped !== bytes ? cleaned(kind, stripped) : null
  if (clean && clean.bytes.length <= most) return clean
  const drawn = await redraw(uri, bytes)
  if (drawn) return cleaned(JPEG, stripJpegMetadata(drawn))
  return clean ?? (kind && !canRedraw ? cleaned(kind, bytes) : null)
}

const cleaned = ({ extension, type }: Kind, bytes: Bytes): CleanPhoto => ({ bytes, extension, type })

/** So many at once fit into a call's arguments. */
const PIECE = 8192

/** A clean JPEG as Base64 text. Null: it is none. */
export async function cleanJpegText(uri: string, bytes: Bytes): Promise<string | null> {
  const photo = await cleanPhoto(uri, bytes)
  if (photo?.extension !== JPEG.extension) return null
  let text = ''
  for (let at = 0; at < photo.bytes.length; at += PIECE) {
    text += String.fromCharCode(...photo.bytes.subarray(at, at + PIECE))
  }
  return btoa(text)
}
