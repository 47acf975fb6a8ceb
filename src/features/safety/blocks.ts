import { type Answer, ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { forgetCopiesOf } from '@/core/data/copies'
import { loadPeople, type Person } from '@/core/data/people'
import { deleteOne } from '@/core/data/writes'

/** Whom the person has blocked. Throws when that can't be read. */
export async function loadBlocked(uid: string): Promise<Person[]> {
  const blocks = await backend.from('blocks').select('blocked_id').eq('blocker_id', uid)
  const people = blocks.error ? null : await loadPeople(blocks.data.map((block) => block.blocked_id))
  if (!people) throw new Error('The blocked people were not read')
  return [...people.values()]
}

const WITH_OTHERS = ['plan-buddies:', 'buddy-plans', 'writing of circles']

/** "ready" also for somebody who was blocked already. */
export async function block(uid: string, blockedId: string): Promise<Answer<unknown>> {
  const answer = await ask(backend.from('blocks').insert({ blocker_id: uid, blocked_id: blockedId }))
  if (answer.state !== 'ready' && !(answer.state === 'failed' && answer.why === 'taken')) return answer
  // What the phone has kept of them goes as well, and not only once its page is opened again.
  await Promise.all(WITH_OTHERS.map((copies) => forgetCopiesOf(uid, copies)))
  return { state: 'ready', value: null }
}

export const unblock = (uid: string, blockedId: string): Promise<Answer<unknown>> =>
  deleteOne('blocks', { blocker_id: uid, blocked_id: blockedId })
