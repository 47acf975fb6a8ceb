import { type Answer, ask } from '@/core/data/answer'
import { anyTable } from '@/core/data/backend'
import { surely } from '@/core/data/last-press'
import { deleteOne, rowName } from '@/core/data/writes'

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

/** Which row of which table a reaction is. */
function rowOf(of: Reacted, id: string, uid: string, kind: string) {
  const mine = { user_id: uid, kind }
  if (of === 'entry') return ['entry_reactions', { entry_id: id, ...mine }] as const
  if (of === 'thought') return ['thought_reactions', { thought_id: id, ...mine }] as const
  return ['community_reactions', { target_type: of, target_id: id, ...mine }] as const
}

/** Sends or takes back a reaction. One that is there already, as after a lost answer, is done. */
export async function setReaction(
  of: Reacted,
  id: string,
  uid: string,
  kind: ReactionKind | CareKind,
  on: boolean,
): Promise<Answer<unknown>> {
  const [table, row] = rowOf(of, id, uid, kind)
  if (!on) return deleteOne(table, row)
  const answer = await surely(rowName(table, row), () => ask(anyTable(table).insert(row)))
  return answer.state === 'failed' && answer.why === 'taken' ? { state: 'ready', value: null } : answer
}
