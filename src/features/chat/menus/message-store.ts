import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { changed } from '@/core/data/changed'
import { surely } from '@/core/data/last-press'
import { isoDay } from '@/core/days'

// What can be done with a circle's message besides changing it.

/** Keeps a message's words on today's page. */
export async function saveToDay(messageId: string): Promise<Answer<unknown>> {
  const saved = { _message: messageId, _local_date: isoDay(new Date()) }
  const answer = await surely(`saved ${messageId}`, () => ask(backend.rpc('save_to_day', saved)))
  if (answer.state === 'ready') changed('saved_items')
  return answer
}

/** Keeps a message at the top of its channel, for everybody, or takes it off. */
export async function setPinned(messageId: string, pinned: boolean): Promise<Answer<unknown>> {
  const pin = { _message: messageId, _pinned: pinned }
  const answer = await surely(`pin ${messageId}`, () => ask(backend.rpc('set_circle_message_pin', pin)))
  if (answer.state === 'ready') changed('circle_messages')
  return answer
}

/** Why a message couldn't be pinned or taken off, by what went wrong. */
export const pinWords = (pinned: boolean) => ({
  'only the circle owner': 'Only the owner or an admin can pin.',
  missing: 'Pinning is not available yet.',
  otherwise: pinned ? 'Could not pin that message.' : 'Could not unpin that message.',
})

/** What a message said until it was edited. */
export type EarlierWords = { id: string; content: string; until: string }

/** The latest twenty, newest first. */
export async function loadEarlierWords(messageId: string): Promise<Answer<EarlierWords[]>> {
  const edits = backend
    .from('circle_message_edits')
    .select('id, old_content, edited_at')
    .eq('message_id', messageId)
    .order('edited_at', { ascending: false })
    .limit(20)
  return mapAnswer(await ask(edits), (rows) =>
    rows.map(({ id, old_content, edited_at }) => ({ id, content: old_content ?? '', until: edited_at })),
  )
}
