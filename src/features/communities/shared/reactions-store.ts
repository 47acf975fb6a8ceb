import { type Answer, ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { deleteOne } from '@/core/data/writes'

/** What one can answer to a page or a thought without words. */
export const REACTIONS = [
  { kind: 'felt', emoji: '🫶', label: 'Felt this' },
  { kind: 'thanks', emoji: '🙏', label: 'Thanks' },
] as const
export type ReactionKind = (typeof REACTIONS)[number]['kind']

export type Reacted = 'entry' | 'thought'

/** Sends or takes back a reaction. One that is there already, as after a lost answer, is done. */
export async function setReaction(
  of: Reacted,
  id: string,
  uid: string,
  kind: ReactionKind,
  on: boolean,
): Promise<Answer<unknown>> {
  if (!on) {
    return of === 'entry'
      ? deleteOne('entry_reactions', { entry_id: id, user_id: uid, kind })
      : deleteOne('thought_reactions', { thought_id: id, user_id: uid, kind })
  }
  const answer = await ask(
    of === 'entry'
      ? backend.from('entry_reactions').insert({ entry_id: id, user_id: uid, kind })
      : backend.from('thought_reactions').insert({ thought_id: id, user_id: uid, kind }),
  )
  return answer.state === 'failed' && answer.why === 'taken' ? { state: 'ready', value: null } : answer
}
