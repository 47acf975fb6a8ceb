import { type Answer, ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { deleteOne } from '@/core/data/writes'

/** What one can answer to a page or a thought without words. */
export const REACTIONS = [
  { kind: 'felt', emoji: '🫶', label: 'Felt this' },
  { kind: 'thanks', emoji: '🙏', label: 'Thanks' },
] as const
export type ReactionKind = (typeof REACTIONS)[number]['kind']

/** What one can answer so in a community. */
export const CARE = [
  { kind: 'hear', label: 'I hear you', icon: 'ear-outline', full: 'ear' },
  { kind: 'care', label: 'Sending care', icon: 'heart-outline', full: 'heart' },
  { kind: 'same', label: 'Same here', icon: 'people-outline', full: 'people' },
  { kind: 'thanks', label: 'Thank you', icon: 'sparkles-outline', full: 'sparkles' },
] as const
export type CareKind = (typeof CARE)[number]['kind']

export type Reacted = 'entry' | 'thought' | 'post' | 'reply'

const remove = (of: Reacted, id: string, uid: string, kind: string) => {
  if (of === 'entry') return deleteOne('entry_reactions', { entry_id: id, user_id: uid, kind })
  if (of === 'thought') return deleteOne('thought_reactions', { thought_id: id, user_id: uid, kind })
  return deleteOne('community_reactions', { target_type: of, target_id: id, user_id: uid, kind })
}

const add = (of: Reacted, id: string, uid: string, kind: string): Promise<Answer<unknown>> => {
  if (of === 'entry') return ask(backend.from('entry_reactions').insert({ entry_id: id, user_id: uid, kind }))
  if (of === 'thought') return ask(backend.from('thought_reactions').insert({ thought_id: id, user_id: uid, kind }))
  return ask(backend.from('community_reactions').insert({ target_type: of, target_id: id, user_id: uid, kind }))
}

/** Sends or takes back a reaction. One that is there already, as after a lost answer, is done. */
export async function setReaction(
  of: Reacted,
  id: string,
  uid: string,
  kind: ReactionKind | CareKind,
  on: boolean,
): Promise<Answer<unknown>> {
  if (!on) return remove(of, id, uid, kind)
  const answer = await add(of, id, uid, kind)
  return answer.state === 'failed' && answer.why === 'taken' ? { state: 'ready', value: null } : answer
}
