import { type Answer, ask, failed, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { changed } from '@/core/data/changed'
import { surely } from '@/core/data/last-press'
import { missingTest, noteOnce } from '@/core/data/missing'
import { type OutboxSender, outboxOf, queueWrite } from '@/core/data/outbox'
import type { Database } from '@/core/data/schema.gen'
import { writeOver } from '@/core/data/write-over'
import { shiftDay } from '@/core/days'
import { onlyDigits } from '@/core/numbers'
import { store } from '@/platform/store'
import { writeDay } from './ticks-store'

/** Tick it, reach a number of times in a day, or go without. */
export type HabitKind = 'do' | 'count' | 'avoid'

export type HabitExtras = {
  /** What still counts on a hard day. */
  smallVersion: string | null
  /** The first and the last day of a pause. */
  pausedFrom: string | null
  pausedUntil: string | null
  kind: HabitKind
  targetCount: number | null
}

export const SMALL_MAX = 60
export const TARGET_MIN = 2
export const TARGET_MAX = 99
export const PAUSE_CHOICES = [
  { label: '3 days', days: 3 },
  { label: 'A week', days: 7 },
  { label: '2 weeks', days: 14 },
]
const MAX_PAUSE = 14
const MAX_AMOUNT = 999
const MOST_HABITS = 300

/** As for the other growth features, and here a missing procedure counts too. */
const isMissingSchema = missingTest(
  ['42P01', '42703', '42883', 'PGRST202', 'PGRST204', 'PGRST205'],
  ['does not exist', 'schema cache'],
)

let extrasSeen = false

/** Whether the server has shown in this run that it keeps extras. */
export const habitExtrasAvailable = (): boolean => extrasSeen

/** Each habit's extras, by its id. */
export async function loadHabitExtras(uid: string): Promise<Answer<Map<string, HabitExtras>>> {
  if (!uid) return failed('refused', 'Nobody is signed in')
  const found = await ask(
    backend
      .from('habits')
      .select('id, small_version, paused_from, paused_until, kind, target_count')
      .eq('user_id', uid)
      .limit(MOST_HABITS),
    isMissingSchema,
  )
  if (found.state === 'ready') extrasSeen = true
  if (found.state === 'missing')
    noteOnce(
      'habits.small_version',
      '[growth] habits.small_version is not in the database yet, small versions and pauses stay hidden',
    )
  return mapAnswer(found, (rows) => new Map(rows.map((row) => [row.id, extrasOf(row)])))
}

type ExtrasRow = Pick<
  Database['public']['Tables']['habits']['Row'],
  'small_version' | 'paused_from' | 'paused_until' | 'kind' | 'target_count'
>

function extrasOf(row: ExtrasRow): HabitExtras {
  const kind = row.kind === 'count' || row.kind === 'avoid' ? row.kind : 'do'
  return {
    smallVersion: row.small_version?.trim() || null,
    pausedFrom: row.paused_from,
    pausedUntil: row.paused_until,
    kind,
    targetCount: kind === 'count' && typeof row.target_count === 'number' ? row.target_count : null,
  }
}

export type SmallWords = { small: string }

const smallOf = ({ small = '' }: Partial<SmallWords>) => ({
  small_version: small.replace(/\s+/g, ' ').trim().slice(0, SMALL_MAX) || null,
})

/** An empty text takes the small version away. `seen` is what the person knows to have stood there. */
export const saveSmallVersion = (
  habitId: string,
  words: SmallWords,
  seen: readonly Partial<SmallWords>[],
): Promise<Answer<unknown>> => writeOver('habits', habitId, smallOf(words), { seen: seen.map(smallOf) })

/** Ticks the day with the small version. */
export const keepSmall = (uid: string, habitId: string, day: string): Promise<Answer<unknown>> =>
  writeDay({ habit_id: habitId, user_id: uid, date: day, status: 'done', note: null, kept_small: true })

/** The habits whose small version was kept on a day. */
export async function loadKeptSmall(uid: string, day: string): Promise<Set<string>> {
  const { data } = await backend
    .from('habit_logs')
    .select('habit_id')
    .eq('user_id', uid)
    .eq('date', day)
    .eq('kept_small', true)
  return new Set((data ?? []).map(({ habit_id }) => habit_id))
}

export async function pauseHabit(habitId: string, from: string, days: number): Promise<Answer<unknown>> {
  const length = Math.min(MAX_PAUSE, Math.max(1, Math.round(days)))
  const request = () => backend.rpc('pause_habit', { _habit_id: habitId, _from: from, _days: length })
  return tellingOf(await surely(`pause ${habitId}`, () => ask(request(), isMissingSchema)))
}

export const resumeHabit = async (habitId: string, today: string): Promise<Answer<unknown>> =>
  tellingOf(
    await surely(`pause ${habitId}`, () =>
      ask(backend.rpc('resume_habit', { _habit_id: habitId, _today: today }), isMissingSchema),
    ),
  )

/** What follows these tables hears of no procedure by itself. */
function tellingOf(answer: Answer<unknown>) {
  if (answer.state === 'ready') changed('habits', 'habit_logs')
  return answer
}

/** "Paused until 9 Mar" on the days of a pause. */
export function pausedLine(extras: HabitExtras | null, today: string): string | null {
  const { pausedFrom, pausedUntil } = extras ?? {}
  if (!pausedFrom || !pausedUntil || today < pausedFrom || today > pausedUntil) return null
  const last = new Date(`${pausedUntil}T12:00:00`)
  const words = Number.isNaN(last.getTime())
    ? pausedUntil
    : `${last.getDate()} ${last.toLocaleDateString('en-GB', { month: 'short' })}`
  return `Paused until ${words}`
}

/** Whether a pause ended within the last three days. */
export function welcomeBack(extras: HabitExtras | null, today: string): boolean {
  const until = extras?.pausedUntil
  return !!until && today > until && today <= shiftDay(until, 3)
}

/** The number of a count habit as typed, held to what a day may ask for. */
export function cleanTarget(text: string): number | null {
  const digits = onlyDigits(text)
  return digits ? Math.min(TARGET_MAX, Math.max(TARGET_MIN, Number(digits))) : null
}

const countKey = (uid: string, habitId: string, day: string) => `wendlow:habit-count:${uid}:${habitId}:${day}`

type DayCount = { habitId: string; day: string; count: number }

/** What was counted here on a day and hasn't been sent, by habit. */
async function waitingCounts(uid: string, day: string): Promise<Map<string, number>> {
  const counts = (await outboxOf(uid)).filter(({ kind }) => kind === 'habit_count').map(({ data }) => data as DayCount)
  return new Map(counts.filter((one) => one.day === day).map(({ habitId, count }) => [habitId, count]))
}

async function ownCount(uid: string, habitId: string, day: string): Promise<number> {
  const text = await store.get(countKey(uid, habitId, day)).catch(() => null)
  return Math.max(0, Number.parseInt(text ?? '0', 10) || 0)
}

/**
 * How often count habits were done on a day that isn't full yet: the highest of what the server has and what was counted here
 * and hasn't been sent. Where neither knows anything, this phone's own stands.
 */
export async function loadCounts(uid: string, day: string): Promise<(habitId: string) => Promise<number>> {
  const waiting = await waitingCounts(uid, day)
  const found = await ask(backend.from('habit_counts').select('habit_id, count').eq('user_id', uid).eq('date', day))
  const stored = new Map(found.state === 'ready' ? found.value.map(({ habit_id, count }) => [habit_id, count]) : [])
  return async (habitId) => {
    const known = [waiting.get(habitId), stored.get(habitId)].filter((count) => count !== undefined)
    return known.length > 0 ? Math.max(...known) : ownCount(uid, habitId, day)
  }
}

/** The highest of an older copy's counts and this phone's own, which goes on counting without a network. */
export async function countsOver(uid: string, day: string, copy: ReadonlyMap<string, number>, habitIds: string[]) {
  const waiting = await waitingCounts(uid, day)
  const counted = habitIds.map(async (id): Promise<[string, number]> => {
    const here = waiting.get(id) ?? (await ownCount(uid, id, day))
    return [id, Math.max(here, copy.get(id) ?? 0)]
  })
  return new Map(await Promise.all(counted))
}

/** Keeps a count below the target, for the person's other phones as well. False: the phone couldn't keep it. */
export async function writeCount(uid: string, habitId: string, day: string, count: number): Promise<boolean> {
  const kept = Math.max(0, count)
  store.set(countKey(uid, habitId, day), String(kept)).catch(() => {})
  return queueWrite(uid, 'habit_count', `${habitId} ${day}`, { habitId, day, count: kept } satisfies DayCount)
}

export const sendCount: OutboxSender = async (uid, { data }: { data: DayCount }) => {
  const row = { habit_id: data.habitId, user_id: uid, date: data.day, count: data.count }
  const sent = await ask(backend.from('habit_counts').upsert(row, { onConflict: 'habit_id,date' }))
  if (sent.state !== 'failed') return { status: 'sent' }
  if (sent.why === 'offline') return { status: 'offline' }
  // The count of a habit that was deleted. Anything else passes: a session that was ended elsewhere, a server in trouble.
  return { status: /^(22|23|42)/.test(sent.code) ? 'sent' : 'retry' }
}

/** Ticks the day with the count that was reached. */
export const keepCount = (uid: string, habitId: string, day: string, count: number): Promise<Answer<unknown>> =>
  writeDay({
    habit_id: habitId,
    user_id: uid,
    date: day,
    status: 'done',
    note: null,
    amount: Math.min(MAX_AMOUNT, Math.max(0, Math.round(count))),
  })
