import { type Answer, ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { forgetCopiesOf, forgetCopy } from '@/core/data/copies'
import { surely } from '@/core/data/last-press'
import { forgetShown } from '@/core/data/loads'
import { loadPeople, type Person } from '@/core/data/people'
import { deleteOne, rowName } from '@/core/data/writes'

/** Whom the person has blocked. Throws when that can't be read. */
export async function loadBlocked(uid: string): Promise<Person[]> {
  const blocks = await backend.from('blocks').select('blocked_id').eq('blocker_id', uid)
  const people = blocks.error ? null : await loadPeople(blocks.data.map((block) => block.blocked_id))
  if (!people) throw new Error('The blocked people were not read')
  return [...people.values()]
}

/** Copies with words of others, where the server hides those of whoever is blocked: one each, or (with a colon) many. Chats stay. */
const WITH_OTHERS = [
  'notices',
  'community posts:',
  'community post:',
  'entry:',
  'circle:',
  'circle-answers:',
  'team-notes:',
  'team-task:',
  'plan-checkins:',
  'plan-buddies:',
  'buddy-plans',
  'writing of circles',
  'pen-friends',
  'pacts',
]

/** "ready" also for somebody who was blocked already. */
export async function block(uid: string, blockedId: string): Promise<Answer<unknown>> {
  const row = { blocker_id: uid, blocked_id: blockedId }
  const answer = await surely(rowName('blocks', row), () => ask(backend.from('blocks').insert(row)))
  if (answer.state !== 'ready' && !(answer.state === 'failed' && answer.why === 'taken')) return answer
  // What the phone has kept of them goes as well, and not only once its page is opened again.
  forgetShown()
  await Promise.all(WITH_OTHERS.map((name) => (name.endsWith(':') ? forgetCopiesOf(uid, name) : forgetCopy(uid, name))))
  return { state: 'ready', value: null }
}

export const unblock = (uid: string, blockedId: string): Promise<Answer<unknown>> =>
  deleteOne('blocks', { blocker_id: uid, blocked_id: blockedId })
