import { type Answer, ask, failed, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { addOnce } from '@/core/data/writes'
import { copyChatMediaForForward } from '@/core/files/chat-media'
import { uuidv4 } from '@/core/ids'
import { isRich } from '@/ui/emoji/rich-media'
import type { ChatKind, ChatMessage } from '../thread/chat-message'

/** A chat that a message can be passed on to. */
export type ForwardTarget = { kind: ChatKind; id: string; label: string }

const byName = (a: ForwardTarget, b: ForwardTarget) => a.label.localeCompare(b.label) || a.id.localeCompare(b.id)

/** All of somebody's chats in which somebody reads: first those with one other person, then circles, each by name. */
export async function loadForwardTargets(): Promise<Answer<ForwardTarget[]>> {
  return mapAnswer(await ask(backend.rpc('inbox_rows')), (rows) => [
    ...rows
      .flatMap(({ id, kind, title, peer_id }): ForwardTarget[] =>
        kind === 'dm' && peer_id ? [{ kind, id, label: title || 'Someone' }] : [],
      )
      .sort(byName),
    ...rows
      .flatMap(({ id, kind, title }): ForwardTarget[] =>
        kind === 'circle' ? [{ kind, id, label: title || 'Circle' }] : [],
      )
      .sort(byName),
  ])
}

/** The new messages that haven't arrived for sure, by the message passed on, its words and the chat. */
const begun = new Map<string, string>()

/**
 * Passes one message on. Until it has arrived it keeps its id: tried again after a lost answer, it makes no second message,
 * nor a second copy of its file.
 */
export function makeForwarding(uid: string, { id: from, mediaUrl }: Pick<ChatMessage, 'id' | 'mediaUrl'>) {
  /** One for all chats, also while it is being made. */
  let copying: Promise<string | null> | null = null

  return async (content: string, { kind, id: chat }: ForwardTarget): Promise<Answer<unknown>> => {
    let media: string | null = null
    if (mediaUrl) {
      copying ??= isRich(mediaUrl) ? Promise.resolve(mediaUrl) : copyChatMediaForForward(mediaUrl, uid)
      media = await copying.catch(() => null)
      if (!media) {
        copying = null
        return failed('refused', 'no copy')
      }
    }
    const way = `${uid} ${from} ${chat} ${content}`
    const id = begun.get(way) ?? uuidv4()
    begun.set(way, id)
    const row = { id, user_id: uid, content: content || null, media_url: media }
    const answer =
      kind === 'circle'
        ? await addOnce('circle_messages', { ...row, circle_id: chat }, { tells: [] })
        : await addOnce('messages', { ...row, conversation_id: chat }, { tells: [] })
    if (answer.state === 'ready') begun.delete(way)
    return answer
  }
}
