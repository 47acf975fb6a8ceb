import { type Answer, ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { loadPeople, type Person } from '@/core/data/people'

/** A decision, or a look at something private. */
export type LogEntry = {
  id: string
  isLook: boolean
  action: string
  actorId: string | null
  targetType: string | null
  targetUserId: string | null
  reason: string | null
  at: string
}

export type Log = { entries: LogEntry[]; people: Map<string, Person> }

const DAYS = 90
const MOST = 400
/** Of each, or a day of many looks would push out every decision. */
const MOST_OF_EACH = 300

/** What was done in the last 90 days, the newest first. */
export async function loadLog(): Promise<Answer<Log>> {
  const since = new Date(Date.now() - DAYS * 86_400_000).toISOString()
  const newest = { ascending: false }
  const [actions, looks] = await Promise.all([
    ask(
      backend
        .from('moderation_actions')
        .select('id, action, actor_id, target_type, target_id, target_user_id, reason, created_at')
        .gte('created_at', since)
        .order('created_at', newest)
        .limit(MOST_OF_EACH),
    ),
    ask(
      backend
        .from('admin_access_log')
        .select('id, admin_id, target_type, action, created_at')
        .gte('created_at', since)
        .order('created_at', newest)
        .limit(MOST_OF_EACH),
    ),
  ])
  if (actions.state !== 'ready') return actions
  const entries = [
    ...actions.value.map((row) => ({
      id: row.id,
      isLook: false,
      action: row.action,
      actorId: row.actor_id,
      // Of a switch the log must say which one.
      targetType: row.action === 'config' ? row.target_id : row.target_type,
      targetUserId: row.target_user_id,
      reason: row.reason,
      at: row.created_at,
    })),
    // Without them the decisions can be read all the same.
    ...(looks.state === 'ready' ? looks.value : []).map((row) => ({
      id: row.id,
      isLook: true,
      action: row.action,
      actorId: row.admin_id,
      targetType: row.target_type,
      targetUserId: null,
      reason: null,
      at: row.created_at,
    })),
  ]
    .sort((a, b) => (a.at < b.at ? 1 : -1))
    .slice(0, MOST)
  const ids = entries.flatMap(({ actorId, targetUserId }) => [actorId, targetUserId]).filter((id) => id !== null)
  const people = await loadPeople([...new Set(ids)].slice(0, 300))
  return { state: 'ready', value: { entries, people: people ?? new Map() } }
}
