import { backend } from '@/core/data/backend'

export type BlockedPerson = { id: string; username: string; display_name: string; avatar_url: string | null }

/** Whom the person has blocked. Null when that can't be read. */
export async function loadBlocked(uid: string): Promise<BlockedPerson[] | null> {
  const blocks = await backend.from('blocks').select('blocked_id').eq('blocker_id', uid)
  if (blocks.error) return null
  const ids = blocks.data.map((block) => block.blocked_id)
  if (ids.length === 0) return []
  const { data, error } = await backend.from('users').select('id, username, display_name, avatar_url').in('id', ids)
  return error ? null : data
}

export async function unblock(uid: string, blockedId: string): Promise<boolean> {
  const { error } = await backend.from('blocks').delete().eq('blocker_id', uid).eq('blocked_id', blockedId)
  return !error
}
