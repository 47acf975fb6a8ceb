import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { deleteOne, updateOne } from '@/core/data/writes'

/** A note in a goal that its writer is no longer in, while the people there still read it. */
export type LeftNote = {
  id: string
  /** Null where the goal can no longer be seen from outside. */
  goal: string | null
  monday: string
  content: string
}

/** Whoever hides some of them sees the next. */
const MOST = 100

/** From the newest on. */
export async function loadLeftNotes(uid: string): Promise<Answer<LeftNote[]>> {
  const goals = await ask(backend.from('team_members').select('vision_id').eq('user_id', uid))
  if (goals.state !== 'ready') return goals
  const inside = goals.value.map(({ vision_id }) => vision_id)
  const read = backend
    .from('team_check_ins')
    .select('id, content, week_of, team_visions(title)')
    .eq('user_id', uid)
    .eq('only_me', false)
    // Without its goal nobody else reads a note.
    .not('vision_id', 'is', null)
    .not('vision_id', 'in', `(${inside.join()})`)
  const answer = await ask(read.order('week_of', { ascending: false }).order('id').limit(MOST))
  return mapAnswer(answer, (rows) =>
    rows.map(({ id, content, week_of: monday, team_visions: goal }) => ({
      id,
      content,
      monday,
      goal: goal?.title ?? null,
    })),
  )
}

/** It stays in the writer's own days. */
export const hideLeftNote = (id: string) => updateOne('team_check_ins', id, { only_me: true })

export const deleteLeftNote = (id: string) => deleteOne('team_check_ins', id)
