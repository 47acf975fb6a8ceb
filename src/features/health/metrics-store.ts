import { type Answer, ask, failed, type Response } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { changed } from '@/core/data/changed'
import { surely } from '@/core/data/last-press'
import { isMissing } from '@/core/data/missing'
import { writeOver } from '@/core/data/write-over'
import { grouped } from '@/core/grouped'
import { type CopyRow, type Counted, counting, countingCopy } from './copy-rules'
import { forgetDayCopies } from './day-copies'
import { byDate, loadDayNumbers } from './day-numbers-store'
import type { ActivityKind } from './exercise-types'
import type { MetricKey } from './health-rules'
import { type KnownNight, pageNight } from './night-rules'
import { knownPhoneId } from './phone-id'
import type { Interval } from './sleep-rules'

// A day's stored numbers: typed ones, and copies of what the phone's health records say.

export type MetricSource = 'manual' | 'health_connect'

type Stored = { type: string; unit: string; store: (value: number) => number; show: (value: number) => number }

const same = (value: number) => value
const cents = (value: number) => Math.round(value * 100) / 100

export const STORED: Record<MetricKey, Stored> = {
  steps: { type: 'steps', unit: 'steps', store: Math.round, show: same },
  sleep: { type: 'sleep_hrs', unit: 'hours', store: (min) => cents(min / 60), show: (hours) => Math.round(hours * 60) },
  restingHr: { type: 'resting_heart_rate', unit: 'bpm', store: Math.round, show: same },
  weight: { type: 'weight_kg', unit: 'kg', store: cents, show: same },
}
const KEYS = Object.keys(STORED) as MetricKey[]

export const METRIC_TYPE = Object.fromEntries(KEYS.map((key) => [key, STORED[key].type])) as Record<MetricKey, string>

/** What a person typed. The app itself writes only the first. */
export const TYPED_SOURCES = ['manual', 'quick_log']

const groupOf = (source: string) => (source === 'health_connect' ? ['health_connect'] : TYPED_SOURCES)

/** A write's answer: null when it is done, else what went wrong, for the log. */
export type Problem = string | null

/** For what says the same when it is sent twice, in order with what else is written `about` it. */
export async function attempt(
  about: string,
  write: () => PromiseLike<{ error: { message: string } | null }>,
  otherwise: string,
): Promise<Problem> {
  return problemOf(await surely(about, () => ask(write() as Response<unknown>, () => false)), otherwise)
}

const problemOf = (written: Answer<unknown>, otherwise: string): Problem =>
  written.state === 'failed' ? written.message || otherwise : null

const numberName = (uid: string, date: string, key: MetricKey) => `${key} of ${uid} on ${date}`

/** What was deleted goes from the phone's copies of its day as well. */
async function forgotten(uid: string, problem: Problem, date?: string): Promise<Problem> {
  if (problem === null) await forgetDayCopies(uid, date)
  return problem
}

// Goals, and whether copies may be kept ---------------------------------------------------------------------------

export type HealthGoals = { steps: number; sleepMin: number; keepCopies: boolean; editable: boolean; failed?: true }

export const DEFAULT_GOALS = { steps: 6000, sleepMin: 480 }

/** The last known choice of each person, for as long as the app runs. */
const keepsByUser = new Map<string, boolean>()

export const hasStoppedCopies = (uid: string): boolean => keepsByUser.get(uid) === false

export async function loadGoals(uid: string): Promise<HealthGoals> {
  try {
    const { data, error } = await backend
      .from('health_goals')
      .select('steps_goal, sleep_goal_min, keep_hc_copies')
      .eq('user_id', uid)
      .maybeSingle()
    if (isMissing(error)) return { ...DEFAULT_GOALS, keepCopies: true, editable: false }
    if (error) throw error
    const keepCopies = data?.keep_hc_copies !== false
    keepsByUser.set(uid, keepCopies)
    return {
      steps: data?.steps_goal ?? DEFAULT_GOALS.steps,
      sleepMin: data?.sleep_goal_min ?? DEFAULT_GOALS.sleepMin,
      keepCopies,
      editable: true,
    }
  } catch {
    return { ...DEFAULT_GOALS, keepCopies: false, editable: false, failed: true }
  }
}

/** Whether numbers of the phone's health records may be copied. Null where that couldn't be read: it is asked again. */
export async function keepsCopies(uid: string): Promise<boolean | null> {
  const known = keepsByUser.get(uid)
  if (known !== undefined) return known
  const { keepCopies, failed } = await loadGoals(uid)
  if (failed) return null
  keepsByUser.set(uid, keepCopies)
  return keepCopies
}

type Wanted = { steps?: number; sleepMin?: number }

const goalColumns = ({ steps, sleepMin }: Wanted) => ({
  ...(steps !== undefined && { steps_goal: Math.round(steps) }),
  ...(sleepMin !== undefined && { sleep_goal_min: Math.round(sleepMin) }),
})

/** A goal that isn't given stays as it is, and so does one that another phone has set since, unless it was `seen`. */
export function saveGoals(uid: string, goals: Wanted, seen: readonly Wanted[] = []): Promise<Answer<unknown>> {
  // The app's own goal isn't stored.
  const own = { steps_goal: null, sleep_goal_min: null }
  const isOwn = seen.some(({ steps, sleepMin }) => steps === DEFAULT_GOALS.steps || sleepMin === DEFAULT_GOALS.sleepMin)
  const known = [...seen.map(goalColumns), ...(isOwn ? [own] : [])]
  return writeOver('health_goals', { user_id: uid }, goalColumns(goals), { seen: known, anew: {} })
}

async function switchCopies(uid: string, on: boolean): Promise<Problem> {
  const choice = { user_id: uid, keep_hc_copies: on }
  const problem = await attempt(
    `copies of ${uid}`,
    () => backend.from('health_goals').upsert(choice, { onConflict: 'user_id' }),
    'Could not do that.',
  )
  if (problem === null) keepsByUser.set(uid, on)
  // Also where it failed: it may have arrived all the same.
  changed('health_goals', 'health_metrics')
  return problem
}

/** Turns copies off. With that the server deletes those that there are. */
export const stopCopies = async (uid: string): Promise<Problem> => forgotten(uid, await switchCopies(uid, false))

export const resumeCopies = (uid: string): Promise<Problem> => switchCopies(uid, true)

// Numbers ----------------------------------------------------------------------------------------------------------

export type StoredNumber = {
  manual?: number
  /** The copy that counts, of all phones'. */
  healthConnect?: number
  /** This phone's copy, and the one that counts of the others'. */
  own?: Counted
  others?: Counted
}
export type StoredDay = Partial<Record<MetricKey, StoredNumber>>
export type StoredMetrics = { days: Map<string, StoredDay>; ok: boolean }

type StoredRow = CopyRow & { date: string; metric_type: string; source: string }

/** What the rows of one metric and day come to. */
export function numberOf(
  key: MetricKey,
  newestFirst: readonly Pick<StoredRow, 'source' | keyof CopyRow>[],
  phone: string | null,
): StoredNumber {
  const { show } = STORED[key]
  const typed = newestFirst.find(({ source, value }) => source !== 'health_connect' && Number.isFinite(Number(value)))
  const copyOf = (isOwn: boolean): Counted | undefined => {
    const from = newestFirst.filter((row) => isOwn === (phone !== null && row.phone_id === phone))
    const copy = countingCopy(
      key,
      from.filter(({ source }) => source === 'health_connect'),
    )
    return copy && { value: show(copy.value), at: copy.at }
  }
  const [own, others] = [copyOf(true), copyOf(false)]
  const copy = counting(key, own, others)
  return {
    ...(typed && { manual: show(Number(typed.value)) }),
    ...(copy && { healthConnect: copy.value }),
    ...(own && { own }),
    ...(others && { others }),
  }
}

/** The stored numbers from one day to another, both included, in the units that screens show. */
export async function loadStored(uid: string, from: string, to: string): Promise<StoredMetrics> {
  const days: StoredMetrics['days'] = new Map()
  try {
    const [phone, { data, error }] = await Promise.all([
      knownPhoneId(uid),
      backend
        .from('health_metrics')
        // Whatever there is: an older server knows no phones.
        .select('*')
        .eq('user_id', uid)
        .gte('date', from)
        .lte('date', to)
        .in('metric_type', Object.values(METRIC_TYPE))
        .in('source', [...TYPED_SOURCES, 'health_connect'])
        .order('created_at', { ascending: false }),
    ])
    if (error) return { days, ok: false }
    for (const [date, rows] of grouped(data, (row) => row.date)) {
      const numbers = KEYS.flatMap((key) => {
        const number = numberOf(
          key,
          rows.filter(({ metric_type }) => metric_type === METRIC_TYPE[key]),
          phone,
        )
        return Object.keys(number).length > 0 ? [[key, number]] : []
      })
      if (numbers.length > 0) days.set(date, Object.fromEntries(numbers))
    }
    return { days, ok: true }
  } catch {
    return { days: new Map(), ok: false }
  }
}

/** Saves a day's number in the place of the newest one of its kind and source, or of those alone that were `seen`. */
function putMetric(
  uid: string,
  date: string,
  key: MetricKey,
  value: number,
  source: MetricSource,
  seen?: readonly (number | null)[],
): Promise<Answer<unknown>> {
  const { type, unit, store, show } = STORED[key]
  const stored = store(value)
  const table = () => backend.from('health_metrics')
  const newestOnes = () =>
    table()
      .select('id, value')
      .eq('user_id', uid)
      .eq('date', date)
      .eq('metric_type', type)
      .in('source', groupOf(source))
      .order('created_at', { ascending: false })
      .limit(1)
  return surely(numberName(uid, date, key), async () => {
    const found = await ask(newestOnes(), () => false)
    if (found.state !== 'ready') return found
    const [newest] = found.value
    const copiesStopped = source === 'health_connect' && hasStoppedCopies(uid)
    if (copiesStopped || (newest && Number(newest.value) === stored)) return { state: 'ready', value: null }
    if (newest && seen && !seen.includes(show(Number(newest.value)))) return failed('newer')
    const row = { user_id: uid, date, metric_type: type, value: stored, unit, source }
    return ask(newest ? table().update({ value: stored }).eq('id', newest.id) : table().insert(row), () => false)
  })
}

export const saveMetric = async (
  ...number: [uid: string, date: string, key: MetricKey, value: number, source: MetricSource]
): Promise<Problem> => problemOf(await putMetric(...number), 'Could not save.')

/** The same for a number that a person types over the one that they have `seen`: what another phone has typed since stays. */
export async function saveTyped(
  uid: string,
  date: string,
  key: MetricKey,
  value: number,
  seen: readonly (number | null)[],
): Promise<Answer<unknown>> {
  const saved = await putMetric(uid, date, key, value, 'manual', seen)
  // Another phone's number shows now, or this one has arrived all the same.
  if (saved.state === 'failed') changed('health_metrics')
  return saved
}

/** Removes what was typed for a day. A copy stays, and counts again. */
export async function clearManual(uid: string, date: string, key: MetricKey): Promise<Problem> {
  const typed = () =>
    backend
      .from('health_metrics')
      .delete()
      .eq('user_id', uid)
      .eq('date', date)
      .eq('metric_type', METRIC_TYPE[key])
      .in('source', TYPED_SOURCES)
  return forgotten(uid, await attempt(numberName(uid, date, key), typed, 'Could not remove it.'), date)
}

// The diary's share ------------------------------------------------------------------------------------------------

export type DiaryDay = { weight: number | null; night: KnownNight | null; mood: string | null }

const positive = (value: number | null | undefined) => (value && value > 0 ? value : null)

/** Moods and numbers of the diary pages between two days. Rejects when they can't be read. */
export async function loadDiary(uid: string, from: string, to: string): Promise<Map<string, DiaryDay>> {
  const [pages, numbers] = await Promise.all([
    backend.from('journal_entries').select('date, mood').eq('user_id', uid).gte('date', from).lte('date', to),
    loadDayNumbers(uid, from, to),
  ])
  if (isMissing(pages.error)) return new Map()
  if (pages.error) throw pages.error
  if (numbers.error) throw new Error(numbers.error.message || "The day's numbers did not load.")
  const numbersOn = byDate(numbers.rows)
  return new Map(
    (pages.data as { date: string; mood: string | null }[]).map(({ date, mood }) => {
      const numbers = numbersOn.get(date)
      return [date, { weight: positive(numbers?.weight_kg), night: pageNight(numbers), mood }]
    }),
  )
}

// Sessions ---------------------------------------------------------------------------------------------------------

/** The kinds of activity that count as moving, the likeliest to be written down first. */
export const MOVING_KINDS: ReadonlySet<ActivityKind> = new Set([
  'gym',
  'walk',
  'run',
  'cycle',
  'sport',
  'stretch',
  'other',
])

export type SessionRow = {
  id: string
  kind: ActivityKind
  label: string | null
  local_date: string
  started_at: string | null
  ended_at: string | null
  created_at: string
  duration_s: number | null
  distance_m: number | null
  steps: number | null
  source: string
}

export async function loadSessions(
  uid: string,
  from: string,
  to: string,
): Promise<{ rows: SessionRow[]; ok: boolean }> {
  try {
    const { data, error } = await backend
      .from('activity_sessions')
      .select('id, kind, label, local_date, started_at, ended_at, created_at, duration_s, distance_m, steps, source')
      .eq('user_id', uid)
      .gte('local_date', from)
      .lte('local_date', to)
      .order('created_at', { ascending: false })
    return error ? { rows: [], ok: isMissing(error) } : { rows: data as SessionRow[], ok: true }
  } catch {
    return { rows: [], ok: false }
  }
}

const instant = (at: string | null | undefined) => (at ? Date.parse(at) : Number.NaN)

/** When a session began and ended, as far as that can be told. */
export function sessionInterval(
  row: Partial<Pick<SessionRow, 'started_at' | 'ended_at' | 'created_at' | 'duration_s'>>,
): Interval | null {
  const end = instant(row.ended_at) || instant(row.created_at)
  const start = instant(row.started_at) || (row.duration_s ? end - row.duration_s * 1000 : Number.NaN)
  return end > start ? { start, end } : null
}
