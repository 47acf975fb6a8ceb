import { type Answer, ask, failed } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { changed } from '@/core/data/changed'
import type { OwnWords } from '@/core/data/failure-words'
import { surely } from '@/core/data/last-press'

/** Finds the direct chat with somebody, or begins it. Whether the two may have one is the server's to say. */
export async function startChat(peerId: string): Promise<Answer<string>> {
  const chat = await surely(`chat with ${peerId}`, () => ask(backend.rpc('start_dm', { _peer: peerId })))
  if (chat.state !== 'ready') return chat
  if (!chat.value) return failed('refused')
  changed('conversations')
  return chat
}

const NOT_YET = 'A 1-on-1 with them opens once you have both been writing regularly.'

export const NOT_STARTED = {
  'dm:self': 'That is you.',
  'dm:blocked': "You can't start a conversation with this person.",
  'dm:not_allowed': NOT_YET,
  otherwise: "Couldn't start this conversation right now.",
} satisfies OwnWords

/** The same said to a member of one's circle. */
export const NOT_STARTED_HERE: OwnWords = {
  ...NOT_STARTED,
  'dm:not_allowed': `${NOT_YET} Until then, you can always talk here in the circle.`,
}
