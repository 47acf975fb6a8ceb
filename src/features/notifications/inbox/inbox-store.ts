import { type Answer, ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { changed } from '@/core/data/changed'
import { surely } from '@/core/data/last-press'
import { type Person, withMarks } from '@/core/data/people'
import type { Database } from '@/core/data/schema.gen'
import type { NotificationItem } from './notice-rules'

const NEWEST = 50
const COLUMNS = 'id, actor_id, type, target_type, target_id, summary, metadata, is_read, created_at'

type Row = Database['public']['Tables']['notifications']['Row'] & { actor: Omit<Person, 'id'> | null }

/** The newest notices, with the names of those who caused them. */
export async function loadNotices(userId: string): Promise<NotificationItem[]> {
  const { data, error } = await withMarks((mark) =>
    backend
      .from('notifications')
      .select(`${COLUMNS}, actor:users!actor_id(display_name, username, avatar_url${mark})`)
      .eq('user_id', userId)
      .order('created_at', { ascending: false })
      .limit(NEWEST),
  )
  if (error) throw error
  return data.map(({ actor, ...row }: Row) => ({
    id: row.id,
    actorId: row.actor_id,
    actorName: actor ? actor.display_name || 'Someone' : null,
    actorUsername: actor ? actor.username || 'unknown' : null,
    actorAvatarUrl: actor?.avatar_url ?? null,
    actorMark: actor?.avatar_mark ?? null,
    type: row.type,
    targetType: row.target_type,
    targetId: row.target_id,
    summary: row.summary,
    metadata: (row.metadata ?? {}) as Record<string, unknown>,
    isRead: row.is_read,
    createdAt: row.created_at,
  }))
}

const read = () => ({ is_read: true, read_at: new Date().toISOString() })

/** A failure is for the next load to show. */
export async function markRead(id: string): Promise<void> {
  await backend.from('notifications').update(read()).eq('id', id)
}

/** Marks all of a person's notices, also those that lie below the newest. The list is loaded anew, whatever came of it. */
export async function markAllRead(userId: string): Promise<Answer<unknown>> {
  let marked: Answer<unknown> = await surely('notices read', () => ask(backend.rpc('mark_notices_read')))
  // An older server looks at each of them.
  if (marked.state === 'missing') {
    marked = await ask(backend.from('notifications').update(read()).eq('user_id', userId).eq('is_read', false))
  }
  changed('notifications')
  return marked
}

/** How many notices are new, as far as the bell counts them: ten stand for any more. None while that can't be told. */
export async function countUnread(userId: string): Promise<number> {
  const { data } = await backend
    .from('notifications')
    .select('id')
    .eq('user_id', userId)
    .eq('is_read', false)
    .order('created_at', { ascending: false })
    .limit(10)
  return data?.length ?? 0
}
