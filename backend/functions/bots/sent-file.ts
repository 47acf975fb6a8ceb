import { Refusal } from '../../http.ts'
import { pictureFacts } from './picture-facts.ts'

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
  const facts = await pictureFacts(bytes)
  if (!facts) throw wrong(`${kind} has to be a JPEG, PNG, WebP or GIF${kind === 'document' ? ', or a PDF' : ''}`)
  if (kind === 'photo' && facts.width + facts.height > WIDEST) {
    throw wrong(`the picture is larger than ${WIDEST} pixels in width and height together`)
  }
  return { ...own, ...facts }
}

export const wrong = (why: string) => new Refusal(400, { message: `Bad Request: ${why}` })
