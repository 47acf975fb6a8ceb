import { wordsOrNull } from '@/core/cut-text'
import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { noteOnce } from '@/core/data/missing'
import { isMissingSchema } from '@/core/data/missing-growth'
import { writeOver } from '@/core/data/write-over'
import { deleteOne } from '@/core/data/writes'
import { inPlan } from '@/features/plan-rows/plan-writes'

export type PlanCheckin = {
  id: string
  userId: string
  date: string
  feel: number
  note: string | null
  /** When it was first made. */
  createdAt: string
}

const COLUMNS = ['id', 'user_id', 'local_date', 'feel', 'note', 'created_at'] as const
const MAX_ROWS = 200
const MAX_NOTE = 500

type Row = { id: string; user_id: string; local_date: string; feel: number; note: string | null; created_at: string }

const checkinOf = (row: Row): PlanCheckin => ({
  id: row.id,
  userId: row.user_id,
  date: row.local_date,
  feel: row.feel,
  note: row.note,
  createdAt: row.created_at,
})

/** What everybody in a plan said of the days from one to another, the newest first. */
export async function loadPlanCheckins(planId: string, from: string, to: string): Promise<Answer<PlanCheckin[]>> {
  const answer = await ask(
    backend
      .from('plan_checkins')
      .select('id, user_id, local_date, feel, note, created_at')
      .eq('plan_id', planId)
      .gte('local_date', from)
      .lte('local_date', to)
      .order('local_date', { ascending: false })
      .order('created_at', { ascending: false })
      .limit(MAX_ROWS),
    isMissingSchema,
  )
  if (answer.state === 'missing') {
    noteOnce('plan_checkins', '[growth] plan_checkins is not in the database yet, plan check ins stay hidden')
  }
  return mapAnswer(answer, (value) => value.map(checkinOf))
}

export type CheckinWords = { feel: number | null; note: string }
type Day = { planId: string; uid: string; date: string }

type Seen = { feel?: number | null; note?: string | null }

const columnsOf = ({ feel, note }: Seen) => ({ feel: feel ?? undefined, note: wordsOrNull(note, MAX_NOTE) })

/** A person says it once a day. Said anew, it goes over what they have `seen` of that day, and over nothing else. */
export async function saveCheckin(
  { planId, uid, date }: Day,
  words: CheckinWords,
  seen: Seen[],
): Promise<Answer<PlanCheckin>> {
  const which = { plan_id: planId, user_id: uid, local_date: date }
  const asked = { seen: seen.map(columnsOf), anew: {}, back: COLUMNS }
  return mapAnswer(await inPlan(writeOver('plan_checkins', which, columnsOf(words), asked)), checkinOf)
}

export const deleteCheckin = (id: string) => deleteOne('plan_checkins', id)
