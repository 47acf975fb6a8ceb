import { type Answer, ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { sharing } from '@/core/data/sharing'
import { hasPath } from '@/core/paths'

/** A team goal of the person's. */
export type VisionLink = { id: string; title: string; completedAt: string | null }

type MemberRow = { team_visions: { id: string; title: string; completed_at: string | null } | null }

let noVisions = false

/** The team goals that the person belongs to. Without their screens, or on a server without them, there are none. */
export const loadMyVisions = sharing(async (uid: string): Promise<Answer<VisionLink[]>> => {
  if (noVisions || !hasPath('/teams')) return { state: 'ready', value: [] }
  const read = backend.from('team_members').select('team_visions!inner(id, title, completed_at)').eq('user_id', uid)
  const answer = await ask<MemberRow[]>(read)
  if (answer.state === 'missing') {
    noVisions = true
    return { state: 'ready', value: [] }
  }
  if (answer.state !== 'ready') return answer
  const goals = answer.value.flatMap(({ team_visions: goal }) =>
    goal ? [{ id: goal.id, title: goal.title, completedAt: goal.completed_at }] : [],
  )
  return { state: 'ready', value: goals }
})
