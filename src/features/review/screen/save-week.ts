import type { Answer } from '@/core/data/answer'
import { failureWords } from '@/core/data/failure-words'
import { pauseWords } from '@/core/data/pause-words'
import { isSame } from '@/core/data/same'
import { isoDay, shiftDay } from '@/core/days'
import { laterDay } from '@/features/habit-rows/streak-rules'
import { changeRests, type Plan, savePlanExtras } from '@/features/plan-rows/plans-store'
import { addRest, endRest, type PlanRest, restOn } from '@/features/plan-rows/rests-rules'
import { type PlanChoice, saveReview } from '../review-store'
import { type MyGoal, shareNoteToVision } from '../team-notes'
import {
  changeGoal,
  changePlan,
  goalAnswer,
  type PlanAnswer,
  planAnswer,
  REST_DAYS,
  type ReviewForm,
  seenLines,
} from './form'

export type WeekToSave = {
  uid: string
  /** The day on which the review was begun. */
  day: string
  week: string
  /** Those that the person leads, and those that run. */
  led: Plan[]
  active: Plan[]
  goals: MyGoal[]
  mayChangePlans: boolean
}

/**
 * Carries out what was decided, writes the review over what was `seen` of it, and posts its note. It ends at the first thing
 * that fails: what is done by then is marked in the form, and sent again nothing is done twice.
 */
export async function saveWeek(
  form: ReviewForm,
  seen: Partial<ReviewForm>[],
  week: WeekToSave,
): Promise<{ problem: string | null; form: ReviewForm }> {
  let now = form
  for (const plan of week.mayChangePlans ? week.led : []) {
    const { id, title } = plan
    const answer = planAnswer(now, id)
    if ((answer.choice === 'keep' && !answer.rested) || answer.done) continue
    const { changed, rested } = await changeSo(plan, answer, week)
    const { ifThen, obstacle } = answer
    // Without an answer they may stand there all the same.
    const seen = answer.choice === 'change' ? [...seenLines(answer, plan), { ifThen, obstacle }] : answer.seen
    now = { ...now, ...changePlan(now, id, { seen, rested }) }
    if (changed.state !== 'ready') {
      const otherwise = `Couldn't save the change to ${title}. Check your connection and try again.`
      return { problem: failureWords(changed, otherwise), form: now }
    }
    now = { ...now, ...changePlan(now, id, { done: true }) }
  }

  const choices = week.led.map(({ id }) => choiceOf(id, planAnswer(now, id)))
  const before = { ...form, plans: seen[0]?.plans ?? {} }
  const decided = choices.filter((one) => !isSame(one, choiceOf(one.plan_id, planAnswer(before, one.plan_id))))
  const words = { ...now, focusPlanId: week.active.some(({ id }) => id === now.focusPlanId) ? now.focusPlanId : null }
  const saved = await saveReview({ uid: week.uid, weekStart: week.week, localDate: week.day }, words, choices, {
    seen,
    decided: decided.map(({ plan_id }) => plan_id),
  })
  if (saved.state !== 'ready') return { problem: failureWords(saved), form: now }

  const note = now.note.trim()
  for (const { id, title, note: stands } of note ? week.goals : []) {
    const { share, mode, tried = [] } = goalAnswer(now, id)
    if (!share) continue
    const shared = { visionId: id, uid: week.uid, monday: week.week, words: note, mode, tried }
    const posted = await shareNoteToVision({ ...shared, seen: stands?.content ?? null })
    if (posted === 'too long') {
      const problem = `Your review is saved. Added to your note on ${title} it would be too long, so choose Replace it or shorten it.`
      return { problem, form: now }
    }
    if (posted.state !== 'ready') {
      const paused = posted.state === 'failed' && pauseWords(posted)
      const problem = paused
        ? `Your review is saved. ${paused}`
        : `Your review is saved, but the note didn't reach ${title}. Try again.`
      return { problem, form: { ...now, ...changeGoal(now, id, { tried: [...tried, note] }) } }
    }
    now = { ...now, ...changeGoal(now, id, { share: false }) }
  }
  return { problem: null, form: now }
}

const choiceOf = (plan_id: string, { choice, days = REST_DAYS }: PlanAnswer): PlanChoice =>
  choice === 'rest' ? { plan_id, choice, rest_days: days } : { plan_id, choice }

const DONE: Answer<null> = { state: 'ready', value: null }

type Changed = { changed: Answer<unknown>; rested?: PlanAnswer['rested'] }

async function changeSo(plan: Plan, answer: PlanAnswer, { uid, day }: WeekToSave): Promise<Changed> {
  let { rested } = answer
  if (answer.choice === 'rest') {
    // The morning after the day of the review, or today where that has passed.
    const from = laterDay(shiftDay(day, 1), isoDay(new Date()))
    const changed = await changeRests(plan.id, (rests) => {
      const before = withoutRested(rests, answer.rested)
      const next = restedFrom(before, from, answer.days, uid)
      // It is the same where only the answer to the last try was lost.
      if (!isSame(rests, next)) rested = { from, to: restOn(before, from)?.to ?? null }
      return next
    })
    return { changed, rested }
  }
  if (rested) {
    const changed = await changeRests(plan.id, (rests) => withoutRested(rests, rested))
    if (changed.state !== 'ready') return { changed, rested }
  }
  const { ifThen, obstacle } = answer
  if (answer.choice === 'keep' || (ifThen === undefined && obstacle === undefined)) return { changed: DONE }
  const seen = seenLines(answer, plan).map((one) => ({ ifThen: one.ifThen, obstaclePlan: one.obstacle }))
  return { changed: await savePlanExtras(plan.id, { ifThen, obstaclePlan: obstacle }, seen) }
}

/** The rests as they were before the one that was written for the last choice. */
function withoutRested(rests: PlanRest[], rested: PlanAnswer['rested']): PlanRest[] {
  const now = rested && restOn(rests, rested.from)
  if (!now) return rests
  const { from, to } = rested
  return to === null ? endRest(rests, from) : rests.map((rest) => (rest === now ? { ...rest, to } : rest))
}

/** A length that somebody chose holds for a rest that runs already too, also where it makes that shorter. */
export function restedFrom(rests: PlanRest[], from: string, days: number | undefined, by: string): PlanRest[] {
  const now = days === undefined ? null : restOn(rests, from)
  const shortened = rests.map((rest) => (rest === now ? { ...rest, to: from } : rest))
  return addRest(shortened, from, days ?? REST_DAYS, by)
}
