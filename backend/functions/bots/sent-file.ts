import sharp from 'sharp'
import { Refusal } from '../../http.ts'

// Only these are looked into. A drawing can keep a reader busy for minutes, and all files of the server with it.
sharp.block({ operation: ['VipsForeignLoad'] })
sharp.unblock({
  operation: ['VipsForeignLoadJpeg', 'VipsForeignLoadPng', 'VipsForeignLoadWebp', 'VipsForeignLoadNsgif'],
})

/** What a bot may send, by its first bytes: what a program says about its file is only its own word. */
const PICTURES: Record<string, { mime: string; ending: string }> = {
  jpeg: { mime: 'image/jpeg', ending: 'jpg' },
  png: { mime: 'image/png', ending: 'png' },
  webp: { mime: 'image/webp', ending: 'webp' },
  gif: { mime: 'image/gif', ending: 'gif' },
}

/** Width and height together. A small photo may unfold into more than a phone can draw in its chat. */
const WIDEST = 10_000

export type SentFile = {
  kind: 'photo' | 'document'
  ending: string
  mime: string
  size: number
  name?: string
  width?: number
  height?: number
}

/** What the chat needs to know of a file before it shows it. */
export async function describeFile(bytes: Buffer, name: string, kind: SentFile['kind']): Promise<SentFile> {
  // The end tells what it is. It never begins with half a sign, which can't be stored.
  const shortName = name.slice(-200).replace(/^[\udc00-\udfff]/, '')
  const own = { kind, size: bytes.length, ...(kind === 'document' && shortName && { name: shortName }) }
  if (kind === 'document' && bytes.subarray(0, 5).toString('latin1') === '%PDF-') {
    return { ...own, mime: 'application/pdf', ending: 'pdf' }
  }
  const found = await sharp(bytes)
    .metadata()
    .catch(() => null)
  const type = found && PICTURES[found.format]
  if (!type) throw wrong(`${kind} has to be a JPEG, PNG, WebP or GIF${kind === 'document' ? ', or a PDF' : ''}`)
  // As it is looked at: cameras note how they were held.
  const { width, height } = found.autoOrient
  if (kind === 'photo' && width + height > WIDEST)
    throw wrong(`the picture is larger than ${WIDEST} pixels in width and height together`)
  return { ...own, ...type, width, height }
}

export const wrong = (why: string) => new Refusal(400, { message: `Bad Request: ${why}` })
