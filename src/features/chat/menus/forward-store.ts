import { type Answer, ask, failed, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { addOnce } from '@/core/data/writes'
import { copyChatMediaForForward } from '@/core/files/chat-media'
import { uuidv4 } from '@/core/ids'
import { isRich } from '@/ui/emoji/rich-media'
import type { ChatKind, ChatMessage } from '../thread/chat-message'

/** A chat that a message can be passed on to. */
export type ForwardTarget = { kind: ChatKind; id: string; label: string }

/** All of somebody's chats: first those with one other person, then circles. */
export async function loadForwardTargets(): Promise<Answer<ForwardTarget[]>> {
  return mapAnswer(await ask(backend.rpc('inbox_rows')), (rows) => {
    const targets = rows.map(({ id, kind, title }): ForwardTarget => {
      return kind === 'circle' ? { kind, id, label: title || 'Circle' } : { kind: 'dm', id, label: title || 'Someone' }
    })
    return [...targets.filter(({ kind }) => kind === 'dm'), ...targets.filter(({ kind }) => kind === 'circle')]
  })
}

/**
 * Passes one message on. What was begun for a chat is kept until it has arrived: pressed again after a lost answer, it makes
 * no second message and no second file.
 */
export function makeForwarding(uid: string, { content, mediaUrl }: Pick<ChatMessage, 'content' | 'mediaUrl'>) {
  const ids = new Map<string, string>()
  let media: string | null = null

  return async ({ kind, id: chat }: ForwardTarget): Promise<Answer<unknown>> => {
    if (mediaUrl && !media) {
      media = isRich(mediaUrl) ? mediaUrl : await copyChatMediaForForward(mediaUrl, uid)
      if (!media) return failed('refused', 'no copy')
    }
    const id = ids.get(chat) ?? uuidv4()
    ids.set(chat, id)
    const row = { id, user_id: uid, content: content || null, media_url: media }
    return kind === 'circle'
      ? addOnce('circle_messages', { ...row, circle_id: chat }, { again: 'new', tells: [] })
      : addOnce('messages', { ...row, conversation_id: chat }, { again: 'new', tells: [] })
  }
}
