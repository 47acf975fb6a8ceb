import { within } from '@/core/cut-text'
import { shiftDay } from '@/core/days'
import type { HabitLog } from '@/features/habit-rows/streak-rules'
import { type PlanResult, planProgress } from '@/features/plan-rows/progress-rules'
import { lastDayWithRests, type PlanRest, parseRests, restOn } from '@/features/plan-rows/rests-rules'

/** A plan's habit as a buddy gets it: without its name, only what the progress is counted from. */
type BuddyHabit = { frequency: string; customDays: number[]; createdAt: string; logs: HabitLog[] }

/** All that a buddy sees of a plan. */
export type BuddyView = {
  id: string
  title: string
  ownerId: string
  ownerName: string
  /** The when-then line. */
  ifThen: string | null
  startDate: string
  durationDays: number
  rests: PlanRest[]
  completed: boolean
  taskTotal: number
  taskDone: number
  /** On which of the latest days a task or a step was done, or the owner checked in. */
  doneDays: string[]
  habits: BuddyHabit[]
  /** Once it is finished: what they had come to by then. */
  result: PlanResult | null
  /** The owner's day, wherever the buddy is; null from an older server. */
  today: string | null
}

type Fields = Record<string, unknown>

const fieldsOf = (value: unknown): Fields | null =>
  typeof value === 'object' && value !== null && !Array.isArray(value) ? (value as Fields) : null
const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : [])
const textOf = (value: unknown, otherwise: string) => (typeof value === 'string' ? value : otherwise)
const countOf = (value: unknown) => (typeof value === 'number' && Number.isFinite(value) ? value : 0)

/** Takes what a buddy may see out of the server's answer, and nothing else. Null: it tells of no plan. */
export function parseBuddyView(answer: unknown): BuddyView | null {
  const plan = fieldsOf(answer)
  if (typeof plan?.id !== 'string' || typeof plan.start_date !== 'string') return null
  const startDate = plan.start_date
  const ifThen = textOf(plan.if_then, '')
  const result = fieldsOf(plan.result)
  return {
    id: plan.id,
    title: textOf(plan.title, 'A plan'),
    ownerId: textOf(plan.owner_id, ''),
    ownerName: textOf(plan.owner_name, '') || 'Your friend',
    ifThen: ifThen.trim() ? ifThen : null,
    startDate,
    durationDays: Math.max(1, countOf(plan.duration_days)),
    rests: parseRests(plan.rests),
    completed: plan.completed === true,
    taskTotal: countOf(plan.task_total),
    taskDone: countOf(plan.task_done),
    doneDays: listOf(plan.done_days).flatMap((day) => (typeof day === 'string' ? day.slice(0, 10) : [])),
    habits: listOf(plan.habits).flatMap((entry) => {
      const habit = fieldsOf(entry)
      return habit ? habitOf(habit, startDate) : []
    }),
    result: result && { done: countOf(result.done), owed: countOf(result.owed) },
    today: typeof plan.today === 'string' ? plan.today : null,
  }
}

const habitOf = (habit: Fields, startDate: string): BuddyHabit => ({
  frequency: textOf(habit.frequency, 'daily'),
  customDays: listOf(habit.custom_days).filter((day) => typeof day === 'number' && Number.isFinite(day)) as number[],
  createdAt: textOf(habit.created_at, startDate),
  logs: listOf(habit.logs).flatMap((entry) => {
    const log = fieldsOf(entry)
    return typeof log?.date === 'string' ? { date: log.date.slice(0, 10), status: textOf(log.status, 'done') } : []
  }),
})

/** How far the plan is, in per cent; null when it owes nothing. */
export const buddyPct = (view: BuddyView, today: string): number | null =>
  planProgress(
    view,
    view.habits.map((habit) => ({ ...habit, planId: view.id })),
    today,
  ).pct

export type BuddyDay = { date: string; state: 'kept' | 'rest' | 'today' | 'quiet' | 'off' }

/** The last seven days, the oldest first. Days outside of the plan are "off". */
export function buddyWeek(view: BuddyView, today: string): BuddyDay[] {
  const done = view.habits.flatMap(({ logs }) => logs.filter(({ status }) => status === 'done'))
  const kept = new Set([...view.doneDays, ...done.map(({ date }) => date)])
  const last = lastDayWithRests(view)
  const stateOf = (date: string): BuddyDay['state'] => {
    if (date < view.startDate || date > last) return 'off'
    if (kept.has(date)) return 'kept'
    if (restOn(view.rests, date)) return 'rest'
    return date === today ? 'today' : 'quiet'
  }
  return [-6, -5, -4, -3, -2, -1, 0].map((later) => {
    const date = shiftDay(today, later)
    return { date, state: stateOf(date) }
  })
}

const INVITE_WORDS = ['invited', 'already', 'full', 'not_now', 'blocked', 'not_allowed'] as const
export type InviteWord = (typeof INVITE_WORDS)[number] | 'failed'

export const asInviteWord = (answer: unknown): InviteWord => INVITE_WORDS.find((word) => word === answer) ?? 'failed'

/** What came of asking somebody. */
export const inviteMessage = (word: InviteWord, name: string): string =>
  ({
    invited: `Asked. ${name} will see it on their Plans.`,
    already: `${within(name)} is already on this plan.`,
    full: 'A plan can have three buddies at most.',
    not_now: `${within(name)} said not this time. You can ask again in a few weeks.`,
    blocked: `${within(name)} can't be asked on this plan.`,
    not_allowed: `${within(name)} can't be asked on this plan.`,
    failed: "Couldn't ask. Check your connection and try again.",
  })[word]

/** A plan on which nothing has been done for a few days. */
export type QuietPlan = { planId: string; title: string; ownerId: string; ownerName: string }

export function quietNudge({ ownerName, title }: QuietPlan): { title: string; body: string } {
  const whose = `${within(ownerName)}'s ${within(title)}`
  return { title: whose, body: `${whose} has been quiet for a few days. Send a note?` }
}

const MINUTE_MS = 60_000

/** When today's nudge comes: at six, later in the evening in twenty minutes, and after that not at all. */
export function nudgeTime(now: Date): Date | null {
  const at = (hour: number) => new Date(now.getFullYear(), now.getMonth(), now.getDate(), hour)
  if (at(18).getTime() - now.getTime() > MINUTE_MS) return at(18)
  const soon = new Date(now.getTime() + 20 * MINUTE_MS)
  return soon <= at(21) ? soon : null
}
