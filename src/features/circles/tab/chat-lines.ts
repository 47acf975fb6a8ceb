import { readCleared } from '@/core/chat-cleared'
import { within } from '@/core/cut-text'
import { ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { previewOf } from '@/ui/chat/preview'
import { isMuted } from '../circle-mutes'
import { HOST_NAME } from '../host/host-rules'

/** What a circle's row tells of its chat. */
export type ChatLine = {
  /** "Sara: see you at eight"; null where nothing was said. */
  last: string | null
  at: string
  unread: number
  mentions: number
  muted: boolean
}

type Said = {
  last_body: string | null
  last_media_url: string | null
  last_sender_id: string | null
  last_sender_name: string | null
}

/** The last message and who wrote it. Without an author it is the host's. */
export function lastLine(said: Said, uid: string): string | null {
  // What was sent without words has an emoji before its name.
  const text = said.last_body?.trim() || previewOf(null, said.last_media_url)?.replace(/^\P{L}+/u, '')
  if (!text) return null
  const [firstName] = (said.last_sender_name ?? '').trim().split(/\s+/)
  const sender = said.last_sender_id === uid ? 'You' : said.last_sender_id === null ? HOST_NAME : firstName
  return sender ? `${within(sender)}: ${text}` : text
}

/** By circle. Null when the messages can't be read: then nothing tells that there are none. */
export async function loadChatLines(uid: string): Promise<Map<string, ChatLine> | null> {
  const said = await ask(backend.rpc('inbox_rows'))
  if (said.state !== 'ready') return null
  const circles = said.value.filter(({ kind }) => kind === 'circle')
  const cleared = await Promise.all(circles.map(({ id }) => readCleared({ uid, kind: 'circle', id })))
  return new Map(
    circles.map((row, place) => {
      const { unread, mentions } = row
      const isCleared = (row.last_message_at ?? '') <= (cleared[place] ?? '')
      const last = isCleared ? null : lastLine(row, uid)
      return [
        row.id,
        { last, at: (last && row.last_message_at) || '', unread, mentions, muted: isMuted(row.muted_until) },
      ]
    }),
  )
}
