import { shiftDay } from '@/core/days'
import { type HabitLog, laterDay } from '@/features/habit-rows/streak-rules'

/** Days on which a plan stands still, both ends included. `by` is who set them. */
export type PlanRest = { from: string; to: string; by?: string }

/** What counting a plan's days needs of it. */
export type PlanFrame = { startDate: string; durationDays: number; rests?: PlanRest[] }

const MAX_STEPS = 2000
const MAX_REST_DAYS = 400
const DAY = /^\d{4}-\d\d-\d\d$/

/** The rests of a stored value, by their first day. What is none is dropped. */
export function parseRests(value: unknown): PlanRest[] {
  if (!Array.isArray(value)) return []
  const rests = value.flatMap((entry: Partial<PlanRest> | null): PlanRest[] => {
    const { from, to, by } = entry ?? {}
    if (typeof from !== 'string' || typeof to !== 'string') return []
    if (!DAY.test(from) || !DAY.test(to) || to < from) return []
    return [typeof by === 'string' ? { from, to, by } : { from, to }]
  })
  return rests.sort((a, b) => (a.from < b.from ? -1 : a.from > b.from ? 1 : 0))
}

/** The rest that covers a day. */
export const restOn = (rests: PlanRest[] | undefined, day: string): PlanRest | null =>
  rests?.find(({ from, to }) => from <= day && day <= to) ?? null

const MAX_REST = 30

/** A rest of so many days from a day on. One that covers that day already gets longer, never shorter. */
export function addRest(rests: PlanRest[], from: string, days: number, by?: string): PlanRest[] {
  const to = shiftDay(from, Math.min(MAX_REST, Math.max(1, Math.round(days))) - 1)
  const now = restOn(rests, from)
  if (!now) return parseRests([...rests, { from, to, by: by || undefined }])
  return rests.map((rest) => (rest === now ? { ...rest, to: laterDay(rest.to, to) } : rest))
}

/** The rest that covers a day ends the day before; one that begins on it goes. */
export function endRest(rests: PlanRest[], day: string): PlanRest[] {
  const now = restOn(rests, day)
  if (!now) return rests
  if (now.from >= day) return rests.filter((rest) => rest !== now)
  return rests.map((rest) => (rest === now ? { from: rest.from, to: shiftDay(day, -1) } : rest))
}

/** The day of a plan's last plan day: each rest day within its run moves it on by one. */
export function lastDayWithRests({ startDate, durationDays, rests }: PlanFrame): string {
  const length = Math.max(1, durationDays)
  if (!rests?.length) return shiftDay(startDate, length - 1)
  let day = startDate
  let counted = 0
  for (let step = 0; step < MAX_STEPS; step++, day = shiftDay(day, 1)) {
    if (!restOn(rests, day)) counted++
    if (counted === length) return day
  }
  return day
}

/** Which of a plan's days a calendar day is, from 1; null on a rest day and outside the plan. */
export function planDayOn(plan: PlanFrame, day: string): number | null {
  const { startDate, durationDays, rests } = plan
  if (day < startDate || day > lastDayWithRests(plan) || restOn(rests, day)) return null
  let number = 0
  for (let step = 0, passed = startDate; step < MAX_STEPS && passed <= day; step++, passed = shiftDay(passed, 1)) {
    if (!restOn(rests, passed)) number++
  }
  return number <= durationDays ? number : null
}

/** The calendar days of a plan's days, the first of them at 0: one walk for a list that shows them all. */
export function planDates({ startDate, durationDays, rests }: PlanFrame): string[] {
  const dates: string[] = []
  for (let step = 0, day = startDate; step < MAX_STEPS && dates.length < durationDays; step++, day = shiftDay(day, 1)) {
    if (!restOn(rests, day)) dates.push(day)
  }
  return dates
}

/** The calendar day of a plan day, also past the plan's end. */
export const dateOfDay = (plan: PlanFrame, number: number): string =>
  number < 1 ? plan.startDate : lastDayWithRests({ ...plan, durationDays: number })

/** How many of a plan's days have come by a day; null before the first. */
export function lastDayReached(plan: PlanFrame, day: string): number | null {
  const { startDate, durationDays, rests } = plan
  let number = 0
  for (let step = 0, passed = startDate; step < MAX_STEPS && passed <= day; step++, passed = shiftDay(passed, 1)) {
    if (!restOn(rests, passed)) number++
  }
  return number < 1 ? null : Math.min(number, durationDays)
}

/** The logs with the rest days of a span skipped, unless the habit was done on them. */
export function withRestDays(logs: HabitLog[], rests: PlanRest[] | undefined, from: string, to: string): HabitLog[] {
  if (!rests?.length) return logs
  const done = new Map(logs.map(({ date, status }) => [date, status === 'done']))
  const marked = logs.filter(({ date, status }) => status === 'done' || !restOn(rests, date))
  for (const rest of rests) {
    const last = rest.to < to ? rest.to : to
    let day = rest.from > from ? rest.from : from
    for (let n = 0; n < MAX_REST_DAYS && day <= last; n++, day = shiftDay(day, 1)) {
      if (!done.get(day)) marked.push({ date: day, status: 'skipped' })
    }
  }
  return marked
}
