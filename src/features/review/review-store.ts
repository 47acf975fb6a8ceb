import { wordsOrNull } from '@/core/cut-text'
import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { surely } from '@/core/data/last-press'
import { noteOnce } from '@/core/data/missing'
import { isMissingSchema } from '@/core/data/missing-growth'
import type { Json } from '@/core/data/schema.gen'
import { sharing } from '@/core/data/sharing'
import { changeList, writeOver } from '@/core/data/write-over'
import { store } from '@/platform/store'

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

const KNOWN_KEY = 'wendlow:review:ready'
let known = false

/** Whether the server has reviews; null when it can't be asked. */
export const hasReviews = sharing(async (): Promise<boolean | null> => {
  // Once found they stay, also after a new start: what waits for this is there at once.
  known ||= (await store.get(KNOWN_KEY).catch(() => null)) === '1'
  if (known) return true
  const answer = await ask(backend.from('weekly_reviews').select('id').limit(1), isMissingSchema)
  if (answer.state === 'missing') noteMissing()
  known = answer.state === 'ready'
  if (known) store.set(KNOWN_KEY, '1').catch(() => {})
  return answer.state === 'failed' ? null : known
})

/** What a person writes about a week. */
export type ReviewWords = { focusPlanId: string | null; focusIfThen: string; note: string }

type Seen = { focusPlanId?: string | null; focusIfThen?: string; note?: string | null }

const columnsOf = ({ focusPlanId, focusIfThen, note }: Seen) => ({
  focus_plan_id: focusPlanId,
  focus_if_then: wordsOrNull(focusIfThen, MAX_LINE),
  note: wordsOrNull(note, MAX_NOTE),
})

type Week = { uid: string; weekStart: string; localDate: string }

/**
 * A week has one review, which stays on the day of its first words. Saved again, its words go over those that the person has
 * `seen`. Of the plans, what wasn't `decided` here stays as another phone has it.
 */
export async function saveReview(
  { uid, weekStart, localDate }: Week,
  words: ReviewWords,
  choices: PlanChoice[],
  { seen, decided }: { seen: Seen[]; decided: string[] },
): Promise<Answer<unknown>> {
  const which = { user_id: uid, week_start: weekStart }
  const saved = await writeOver('weekly_reviews', which, columnsOf(words), {
    seen: seen.map(columnsOf),
    anew: { local_date: localDate, plan_choices: choices },
    isMissing: isMissingSchema,
  })
  if (saved.state !== 'ready') return saved
  const join = (stored: PlanChoice[]) => [
    ...choices.map((one) => (!decided.includes(one.plan_id) && stored.find((other) => isOf(one, other))) || one),
    ...stored.filter((other) => !choices.some((one) => isOf(one, other))),
  ]
  return surely(`plans of ${weekStart}`, () =>
    changeList('weekly_reviews', which, 'plan_choices', (stored) => join(stored as PlanChoice[]), {
      isMissing: isMissingSchema,
    }),
  )
}

const isOf = (one: PlanChoice, other: PlanChoice) => one.plan_id === other.plan_id
