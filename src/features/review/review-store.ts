import { cutText } from '@/core/cut-text'
import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { isMissingSchema, noteOnce } from '@/core/data/missing-growth'
import type { Json } from '@/core/data/schema.gen'
import { sharing } from '@/core/data/sharing'

export const MAX_NOTE = 1000
export const MAX_LINE = 200

/** What was decided about a plan. */
export type PlanChoice = { plan_id: string; choice: 'keep' | 'change' | 'rest'; rest_days?: number }

export type ReviewRecord = {
  id: string
  /** The Monday of the week. */
  weekStart: string
  planChoices: PlanChoice[]
  focusPlanId: string | null
  focusIfThen: string | null
  note: string | null
}

type Row = {
  id: string
  week_start: string
  plan_choices: Json
  focus_plan_id: string | null
  focus_if_then: string | null
  note: string | null
}

const COLUMNS = 'id, week_start, plan_choices, focus_plan_id, focus_if_then, note'

const toRecord = (row: Row): ReviewRecord => ({
  id: row.id,
  weekStart: row.week_start,
  planChoices: Array.isArray(row.plan_choices) ? (row.plan_choices as PlanChoice[]) : [],
  focusPlanId: row.focus_plan_id,
  focusIfThen: row.focus_if_then,
  note: row.note,
})

const noteMissing = () =>
  noteOnce('weekly_reviews', '[growth] weekly_reviews is not in the database yet, the weekly review stays hidden')

/** A week's review, or null while there is none. */
export async function loadReview(uid: string, weekStart: string): Promise<Answer<ReviewRecord | null>> {
  const read = backend.from('weekly_reviews').select(COLUMNS).match({ user_id: uid, week_start: weekStart })
  const answer = await ask(read.maybeSingle(), isMissingSchema)
  if (answer.state === 'missing') noteMissing()
  return mapAnswer(answer, (row) => row && toRecord(row))
}

let known = false

/** Whether the server has reviews; null when it can't be asked. */
export const hasReviews = sharing(async (): Promise<boolean | null> => {
  if (known) return true
  const answer = await ask(backend.from('weekly_reviews').select('id').limit(1), isMissingSchema)
  if (answer.state === 'missing') noteMissing()
  known = answer.state === 'ready'
  return answer.state === 'failed' ? null : known
})

type NewReview = Omit<ReviewRecord, 'id' | 'focusIfThen' | 'note'> & {
  uid: string
  localDate: string
  focusIfThen: string
  note: string
}

/** A week has one review: saved again, its newer words hold, and it stays on the day of its first ones. */
export const saveReview = (review: NewReview): Promise<Answer<unknown>> =>
  ask(
    backend
      .from('weekly_reviews')
      .upsert(
        {
          user_id: review.uid,
          week_start: review.weekStart,
          local_date: review.localDate,
          plan_choices: review.planChoices,
          focus_plan_id: review.focusPlanId,
          focus_if_then: cutText(review.focusIfThen.trim(), MAX_LINE) || null,
          note: cutText(review.note.trim(), MAX_NOTE) || null,
        },
        { onConflict: 'user_id,week_start' },
      )
      .select('id')
      .single(),
    isMissingSchema,
  )
