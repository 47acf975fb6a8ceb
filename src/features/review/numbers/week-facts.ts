import { within } from '@/core/cut-text'
import { createdDay, shiftDay } from '@/core/days'
import { isDue, scheduleFrom } from '@/features/habit-rows/streak-rules'
import type { MoneyEntryRecord } from '@/features/money/records'
import { byCategory, mainCurrency } from '@/features/money/totals'
import { type MoodFamily, moodFamily } from '@/features/moods/mood-rules'
import { isLow, wasHeavy } from '@/features/week-steps/week-stats'

/** What is known of some days. Null is what couldn't be read. */
export type WeekSources = {
  pages: { date: string; mood: string | null }[]
  checkins: { local_date: string; at: string; mood: string; energy: number | null }[]
  sessions: { local_date: string; kind: string }[] | null
  habits:
    | { id: string; frequency: string; custom_days: number[] | null; created_at: string; archived_at?: string | null }[]
    | null
  logs: { habit_id: string; date: string; status: string | null }[] | null
  money: Pick<MoneyEntryRecord, 'localDate' | 'kind' | 'amountMinor' | 'currency' | 'category'>[] | null
}

export type WeekFacts = {
  /** Days that aren't over yet. */
  open: number
  /** Days with a page. */
  writing: number
  heavyDays: number
  walks: number | null
  workouts: number | null
  /** A weekly habit is one chance, and may have been ticked more often. `ticks` are all of them. */
  habits: { done: number; chances: number; ticks: number; count: number } | null
  /** The greatest spending category, in the smallest unit of its currency. */
  spend: { category: string; minor: number; currency: string } | null
  moods: Map<MoodFamily, number>
  /** Days on which anything was written, felt, moved or kept. */
  showedUp: number
}

const WORKOUTS = ['run', 'cycle', 'gym', 'sport', 'stretch']
const MOST_LINES = 5

const FAMILY_WORD: Record<MoodFamily, string> = {
  pleasant_high: 'bright',
  pleasant_low: 'calm',
  neutral: 'steady',
  unpleasant_high: 'tense',
  unpleasant_low: 'tired',
}

/** A week by its Monday, as it stands today. */
export function factsFor(sources: WeekSources, monday: string, today = shiftDay(monday, 7)): WeekFacts {
  const week = [0, 1, 2, 3, 4, 5, 6].map((later) => shiftDay(monday, later))
  const isInWeek = (day: string) => week.includes(day)
  const pages = sources.pages.filter(({ date }) => isInWeek(date))
  const checkins = sources.checkins.filter(({ local_date }) => isInWeek(local_date))
  const sessions = sources.sessions?.filter(({ local_date }) => isInWeek(local_date)) ?? null
  const kept = keptHabits(sources, week, today)
  const daysOf = (kinds: string[]) =>
    sessions && new Set(sessions.filter(({ kind }) => kinds.includes(kind)).map((one) => one.local_date)).size

  const moods = new Map<MoodFamily, number>()
  for (const day of week) {
    const [first, ...others] = checkins.filter(({ local_date }) => local_date === day)
    const latest = others.reduce((last, one) => (last && one.at > last.at ? one : last), first)
    const page = pages.find(({ date }) => date === day)
    const family = latest ? moodFamily(latest.mood, latest.energy) : moodFamily(page?.mood)
    if (family) moods.set(family, (moods.get(family) ?? 0) + 1)
  }
  const showedUp = new Set([
    ...pages.map(({ date }) => date),
    ...[...checkins, ...(sessions ?? [])].map((one) => one.local_date),
    ...(kept?.days ?? []),
  ])
  return {
    open: week.filter((day) => day >= today).length,
    writing: new Set(pages.map(({ date }) => date)).size,
    heavyDays: pages.filter(({ mood }) => isLow(mood)).length,
    walks: daysOf(['walk']),
    workouts: daysOf(WORKOUTS),
    habits: kept && { done: kept.done, chances: kept.chances, ticks: kept.ticks, count: kept.count },
    spend: greatestSpend(sources.money?.filter(({ localDate }) => isInWeek(localDate)) ?? []),
    moods,
    showedUp: showedUp.size,
  }
}

/** In the currency that was used most. */
function greatestSpend(entries: NonNullable<WeekSources['money']>): WeekFacts['spend'] {
  const currency = mainCurrency(entries, '')
  const [greatest] = byCategory(entries, currency)
  return greatest ? { category: greatest.category, minor: greatest.minor, currency } : null
}

/** A weekly habit has one chance a week, on whichever day. What was skipped is none, and what can still be done. */
function keptHabits({ habits, logs }: WeekSources, week: string[], today: string) {
  if (!habits || !logs) return null
  const statuses = new Map(logs.map(({ habit_id, date, status }) => [`${habit_id} ${date}`, status ?? 'done']))
  const isOver = week.every((day) => day < today)
  // Also on days that a habit doesn't ask for, as in the sentence above these.
  const ticks = logs.filter(({ date, status }) => week.includes(date) && (status ?? 'done') === 'done').length
  const days: string[] = []
  let [done, chances, count] = [0, 0, 0]
  for (const { id, frequency, custom_days, created_at, archived_at } of habits) {
    const schedule = scheduleFrom(frequency, custom_days)
    // Put away since, it was a habit until then.
    const stood = (day: string) =>
      !archived_at || day < createdDay(archived_at) || statuses.get(`${id} ${day}`) === 'done'
    const due = week.filter(
      (day) => day >= createdDay(created_at) && day <= today && stood(day) && isDue(schedule, day),
    )
    if (!archived_at || due.length > 0) count += 1
    const open = due.filter((day) => statuses.get(`${id} ${day}`) !== 'skipped')
    const ticked = open.filter((day) => statuses.get(`${id} ${day}`) === 'done')
    days.push(...ticked)
    if (schedule.kind !== 'weekly') {
      chances += open.filter((day) => day < today || ticked.includes(day)).length
      done += ticked.length
    } else if (ticked.length > 0 || (isOver && due.length > 0 && open.length === due.length)) {
      chances += 1
      done += Math.min(1, ticked.length)
    }
  }
  return { days, done, chances, ticks, count }
}

const days = (n: number) => `${n} ${n === 1 ? 'day' : 'days'}`

export const isWriting = (line: string): boolean => line.startsWith('You wrote on') || line === NO_PAGES

const NO_PAGES = 'No pages this week. The page is there when you want it.'

/** What the `open` days can still make up for isn't fewer yet. */
function againstLastWeek(now: number, before: number | null, open: number): string {
  if (before === null || (now < before && now + open >= before)) return ''
  const more = now - before
  if (more === 0) return ', the same as last week'
  const size = Math.abs(more) === 1 ? 'one' : Math.abs(more)
  return `, ${size} ${more > 0 ? 'more' : 'fewer'} than last week`
}

const softLine = (showedUp: number) =>
  `This was a heavy week. ${showedUp > 0 ? `You still showed up on ${days(showedUp)}. ` : ''}Be gentle with yourself this week.`

function habitLine({ done, chances, ticks, count }: NonNullable<WeekFacts['habits']>): string {
  if (count >= 3) return `You kept your habits on ${done} of ${chances} chances.`
  return `You kept ${ticks} habit ${ticks === 1 ? 'tick' : 'ticks'}.`
}

function moodLine(moods: WeekFacts['moods']): string {
  const most = [...moods].sort(([, a], [, b]) => b - a).slice(0, 2)
  return `${most.map(([family, count]) => `${count} ${FAMILY_WORD[family]} ${count === 1 ? 'day' : 'days'}`).join(' and ')}.`
}

export type SpendText = (spend: NonNullable<WeekFacts['spend']>) => { label: string; amount: string | null }

/** Up to five sentences: the pages first, then whatever changed most against the week before. */
export function pickLines(now: WeekFacts, before: WeekFacts, spendText?: SpendText): string[] {
  if (isHeavyWeek(now)) return [softLine(now.showedUp)]
  const change = (value: number, last: number | null | undefined) =>
    typeof last === 'number' ? Math.abs(value - last) / Math.max(1, last) : 0
  const found: { score: number; line: string }[] = []
  const moved = (did: string, value: number | null, counted: number | null) => {
    // Of a week without any trace nobody knows: it may have been before the first day here.
    const last = before.showedUp > 0 ? counted : counted || null
    if (value === null || !(value > 0 || (last ?? 0) > 0)) return
    found.push({
      score: change(value, last),
      line: `You ${did} on ${days(value)}${againstLastWeek(value, last, now.open)}.`,
    })
  }
  moved('walked', now.walks, before.walks)
  moved('worked out', now.workouts, before.workouts)
  if (now.habits && now.habits.chances >= 3) {
    found.push({ score: change(now.habits.done, before.habits?.done), line: habitLine(now.habits) })
  }
  if (now.spend && spendText) {
    const { label, amount } = spendText(now.spend)
    const same = before.spend?.category === now.spend.category && before.spend.currency === now.spend.currency
    const line = `${within(label)} was your biggest spend${amount ? `, ${amount}` : ''}.`
    found.push({ score: same ? change(now.spend.minor, before.spend?.minor) : 0, line })
  }
  if ([...now.moods.values()].reduce((sum, count) => sum + count, 0) >= 3) {
    found.push({ score: 0, line: moodLine(now.moods) })
  }
  const writing = now.writing === 0 ? NO_PAGES : `You wrote on ${days(now.writing)}.`
  return [writing, ...found.sort((a, b) => b.score - a.score).map(({ line }) => line)].slice(0, MOST_LINES)
}

export const isHeavyWeek = ({ writing, heavyDays }: WeekFacts): boolean => wasHeavy({ daysWritten: writing, heavyDays })
