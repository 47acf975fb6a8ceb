import { backend } from '@/core/data/backend'
import { loadPeople, type Person } from '@/core/data/people'

/** Whom the person has blocked. Null when that can't be read. */
export async function loadBlocked(uid: string): Promise<Person[] | null> {
  const blocks = await backend.from('blocks').select('blocked_id').eq('blocker_id', uid)
  if (blocks.error) return null
  const people = await loadPeople(blocks.data.map((block) => block.blocked_id))
  return people && [...people.values()]
}

export async function unblock(uid: string, blockedId: string): Promise<boolean> {
  const { error } = await backend.from('blocks').delete().eq('blocker_id', uid).eq('blocked_id', blockedId)
  return !error
}
