import { type Answer, ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { asCircleKind, type CircleKind } from './circle-kinds'

/** One of a person's circles, and how far it has come on a day. */
export type MyCircle = {
  id: string
  name: string
  kind: CircleKind
  purpose: string | null
  visibility: 'private' | 'public'
  joinCode: string
  isOwner: boolean
  memberCount: number
  /** Whether the person answered the day's question. */
  answered: boolean
  /** Whether the person is away from it on the day. */
  away: boolean
  habit: CircleHabitDay | null
}

export type CircleHabitDay = {
  id: string
  name: string
  /** The members who aren't away, and how many of them did it. */
  total: number
  done: number
  mine: boolean
  /** For how many days nobody has missed it. The day itself counts once everybody has done it. */
  streak: number
}

/** All of a person's circles by name, counted by the database. */
export async function loadMyCircles(day: string): Promise<Answer<MyCircle[]>> {
  const answer = await ask(backend.rpc('circles_today', { _today: day }))
  if (answer.state !== 'ready') return answer
  const value = answer.value.map((row): MyCircle => {
    const { total, done, mine } = row
    const isFull = total > 0 && done === total
    return {
      id: row.id,
      name: row.name,
      kind: asCircleKind(row.kind),
      purpose: row.purpose,
      visibility: row.visibility === 'public' ? 'public' : 'private',
      joinCode: row.join_code,
      isOwner: row.role === 'owner',
      memberCount: row.members,
      answered: row.answered,
      away: row.away,
      habit: row.habit_id
        ? { id: row.habit_id, name: row.habit_name ?? '', total, done, mine, streak: row.run + (isFull ? 1 : 0) }
        : null,
    }
  })
  return { state: 'ready', value }
}
