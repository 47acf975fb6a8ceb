import sharp from 'sharp'

// Of what sharp can read, only this: a drawing can keep it busy for minutes, and all files of the server with it.
sharp.block({ operation: ['VipsForeignLoad'] })
sharp.unblock({ operation: ['VipsForeignLoadJpeg'] })

export type PictureFacts = { mime: string; ending: string; width: number; height: number }

/**
 * What kind of picture it is, by its first bytes, and how large. Only a JPEG has to be looked for its size; the others begin
 * with it, and whoever reads on unfolds texts of gigabytes or counts a hundred thousand frames.
 */
export async function pictureFacts(bytes: Buffer): Promise<PictureFacts | null> {
  if (bytes.length < 30) return null
  const head = bytes.toString('latin1', 0, 16)
  if (head.startsWith('\x89PNG\r\n\x1a\n') && head.endsWith('IHDR')) {
    return { mime: 'image/png', ending: 'png', width: bytes.readUInt32BE(16), height: bytes.readUInt32BE(20) }
  }
  if (/^GIF8[79]a/.test(head)) {
    return { mime: 'image/gif', ending: 'gif', width: bytes.readUInt16LE(6), height: bytes.readUInt16LE(8) }
  }
  if (/^RIFF.{4}WEBP/s.test(head)) {
    const size = webpSize(bytes, head.slice(12))
    return size && { mime: 'image/webp', ending: 'webp', ...size }
  }
  if (!head.startsWith('\xff\xd8\xff')) return null
  const found = await sharp(bytes)
    .metadata()
    .catch(() => null)
  // As it is looked at: cameras note how they were held.
  return found && { mime: 'image/jpeg', ending: 'jpg', ...found.autoOrient }
}

/** One of the three forms that there are: with layers or frames, without loss, and the plain one. */
function webpSize(bytes: Buffer, form: string): { width: number; height: number } | null {
  const low = 0x3fff
  if (form === 'VP8X') return { width: bytes.readUIntLE(24, 3) + 1, height: bytes.readUIntLE(27, 3) + 1 }
  if (form === 'VP8 ') return { width: bytes.readUInt16LE(26) & low, height: bytes.readUInt16LE(28) & low }
  if (form !== 'VP8L') return null
  const both = bytes.readUInt32LE(21)
  return { width: (both & low) + 1, height: ((both >> 14) & low) + 1 }
}
