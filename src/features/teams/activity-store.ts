import { type Answer, ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { timeZone } from '@/core/days'
import type { TeamActivity } from './activity-words'

/** What happened in a goal, or with one of its tasks, the newest first. */
export async function loadActivity(
  visionId: string,
  { taskId, limit = 20 }: { taskId?: string; limit?: number } = {},
): Promise<Answer<TeamActivity[]>> {
  let read = backend
    .from('team_activity_log')
    .select('id, user_id, action, target_id, metadata, created_at')
    .eq('vision_id', visionId)
  if (taskId) read = read.eq('target_id', taskId)
  const answer = await ask(read.order('created_at', { ascending: false }).limit(limit))
  if (answer.state !== 'ready') return answer
  const value = answer.value.map(({ metadata, ...row }) => ({
    id: row.id,
    userId: row.user_id,
    action: row.action,
    targetId: row.target_id,
    createdAt: row.created_at,
    metadata: typeof metadata === 'object' && !Array.isArray(metadata) ? (metadata ?? {}) : {},
  }))
  return { state: 'ready', value }
}

export type TeamDays = {
  /** How much happened on each day on which something did. */
  counts: Record<string, number>
  /** Who did something today. Coming and going don't count, nor notes that are kept to oneself. */
  here: string[]
}

/** A goal's days since one of them, in the phone's zone: for the weeks' strip and for who is here today. */
export async function loadTeamDays(visionId: string, fromDay: string): Promise<Answer<TeamDays>> {
  const asked = { _vision_id: visionId, _from: fromDay, _zone: timeZone() }
  const answer = await ask(backend.rpc('team_days', asked))
  if (answer.state !== 'ready') return answer
  const counts = Object.fromEntries(answer.value.map(({ day, lines }) => [day, lines]))
  return { state: 'ready', value: { counts, here: answer.value.flatMap(({ here }) => here) } }
}
