import { Keyboard } from 'react-native'
import { type Answer, failed } from '@/core/data/answer'
import { changed } from '@/core/data/changed'
import { useChanges } from '@/core/data/use-changes'
import { useLoad } from '@/core/data/use-load'
import { parseDay } from '@/core/days'
import { mayHavePlans, type Plan, planExtrasReady, readPlans } from '@/features/plan-rows/plans-store'
import { planLastDay } from '@/features/plan-rows/progress-rules'
import { loadWeekStats } from '@/features/week-steps/week-stats'
import { store } from '@/platform/store'
import { useAction } from '@/ui/screen-kit'
import { loadQuiet } from '../quiet-store'
import { leaveOut, reviewDraftKey } from '../review-due'
import { loadReview, type ReviewRecord } from '../review-store'
import { loadMyGoals, type MyGoal } from '../team-notes'
import { formOf, type ReviewForm, withFirst } from './form'
import { saveWeek } from './save-week'

type Loaded = {
  saved: ReviewRecord | null
  /** Those that run, the latest to begin first. */
  plans: Plan[]
  mayChangePlans: boolean
  goals: MyGoal[]
}

async function loadWeek(uid: string, week: string, day: string): Promise<Answer<Loaded>> {
  const [review, found, goals] = await Promise.all([loadReview(uid, week), readPlans(uid), loadMyGoals(uid, week)])
  if (review.state !== 'ready') return review
  if (goals.state !== 'ready') return goals
  if (!found && mayHavePlans()) return failed('refused')
  const plans = (found ?? [])
    .filter((plan) => !plan.completedAt && planLastDay(plan) >= day)
    .sort((a, b) => b.startDate.localeCompare(a.startDate))
  const value = { saved: review.value, plans, mayChangePlans: planExtrasReady(), goals: goals.value }
  return { state: 'ready', value }
}

async function countWeek(uid: string, week: string) {
  const stats = await loadWeekStats(uid, week)
  if (!stats) throw new Error('The week could not be counted')
  return stats
}

/** The latest week before one whose review was begun and never saved: nothing else would lead back to its words. */
export async function begunBefore(uid: string, week: string): Promise<string | null> {
  const prefix = reviewDraftKey(uid, '')
  const weeks = (await store.keys(prefix)).map((key) => key.slice(prefix.length))
  const earlier = weeks.filter((one) => parseDay(one) && one < week)
  return earlier.sort().at(-1) ?? null
}

const FOLLOWS = ['weekly_reviews', 'plans', 'plan_members', 'team_visions', 'team_members', 'team_check_ins'] as const

/** A week's review: what it looks at, which is loaded again at each return, and the form, which is the person's alone. */
export function useReview(uid: string, day: string, week: string) {
  const load = useLoad(uid && `review:${uid}:${week}:${day}`, () => loadWeek(uid, week, day), FOLLOWS, `review:${week}`)
  const stats = useLoad(uid && `week-stats:${uid}:${week}`, () => countWeek(uid, week), [], `week-stats:${week}`)
  const data = load.data?.state === 'ready' ? load.data.value : null
  const led = (data?.plans ?? []).filter(({ role }) => role === 'owner' || role === 'co_lead')
  const goals = data?.goals ?? []
  const quiet = useLoad(data && `quiet:${uid}:${day}`, () => loadQuiet(day, led, goals))
  const quietIds = quiet.data ?? []

  const key = reviewDraftKey(uid, week)
  const form = useChanges(key, formOf(data?.saved ?? null))
  const isChanged = Object.keys(form.changes).length > 0
  const action = useAction({ form: key })

  const save = () => {
    if (!data) return
    const { plans: active, mayChangePlans } = data
    // Nothing more is typed into what is being sent.
    Keyboard.dismiss()
    const send = async () => {
      let problem: string | null = null
      const write = async (_changes: unknown, seen: Partial<ReviewForm>[]): Promise<Answer<null>> => {
        const done = await saveWeek(form.value, seen, { uid, day, week, led, active, goals, mayChangePlans })
        problem = done.problem
        if (!problem) return { state: 'ready', value: null }
        form.change({ plans: done.form.plans, goals: done.form.goals })
        // A plan may have gone, or a note arrived, without this phone knowing.
        void load.reload()
        return failed('refused')
      }
      // A week is looked back on without a word too.
      form.change({ sent: true })
      await form.save(write)
      return problem
    }
    // The card that leads here stays until nothing waits in the form any more.
    const after = async () => {
      await leaveOut(week)
      changed('weekly_reviews')
    }
    void action.run('save', send, { after })
  }
  return {
    uid,
    day,
    week,
    load,
    ready: data !== null && form.ready,
    missing: load.data?.state === 'missing',
    stats,
    active: data?.plans ?? [],
    mayChangePlans: data?.mayChangePlans ?? false,
    led: withFirst(led, quietIds),
    goals,
    quietIds,
    form: form.value,
    change: form.change,
    /** With what another phone has saved meanwhile. */
    words: form,
    action,
    save,
    isSaving: action.busy !== null,
    /** What was typed while it was being saved stays in the form, to be saved too. */
    isSaved: form.value.sent && !isChanged,
  }
}

export type Review = ReturnType<typeof useReview>
