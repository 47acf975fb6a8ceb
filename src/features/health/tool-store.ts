/*
 * Reads and writes the body profile, water, nights and fasts of one user in the backend. Reads go
 * through `load`, which turns a missing table and a failed request into two separate flags, so
 * that callers get a usable empty value beside them. Writes go through `save`, or through `change`
 * where the rows that come back decide whether anything happened. A night or fast is open while
 * its end is null, and the writes that close one filter on that null, so a second phone can't
 * close it again. Only the weight-on-day choice is also kept on the phone.
 */
import type { Response } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import type { Failure } from '@/core/data/missing'
import { isMissing } from '@/core/data/missing-day'
import { addOnce } from '@/core/data/writes'
import { isoDay } from '@/core/days'
import { uuidOf, uuidv4 } from '@/core/ids'
import { store } from '@/platform/store'
import { dayOf } from './health-rules'
import {
  DEFAULT_GLASS_ML,
  DEFAULT_WATER_GOAL_ML,
  FAST_AUTO_END_MIN,
  FAST_MAX_H,
  FAST_MIN_H,
  loggedSleepMinutes,
} from './tool-rules'
import { logged, TOOL_FAILED, write } from './tool-writes'

// What the small health tools keep. Reads say whether the server has the tool at all; writes answer null when done, else
// the sentence to show.

type Loaded = { available: boolean; failed: boolean }
/**
 * Null means success, so callers compare with null and show anything else as it is.
 */
type Sentence = string | null

/**
 * The caller's `ask` runs inside the try, so that a throw while building the request is caught
 * like one while sending it.
 */
async function load<T>(ask: () => PromiseLike<{ data: T; error: Failure }>): Promise<Loaded & { data: T | null }> {
  try {
    const { data, error } = await ask()
    // Tested before the general error: a missing tool is a state to hide or explain, not a failure
    // to retry.
    if (isMissing(error)) return { data: null, available: false, failed: false }
    // An ordinary error leaves `available` true, because a request that went wrong doesn't show
    // that the tool is absent.
    return { data: error ? null : data, available: true, failed: !!error }
  } catch {
    return { data: null, available: true, failed: true }
  }
}

/**
 * `taken` replaces the general sentence when the write is refused as a duplicate, as when a second
 * night is begun while one is open. Other failures get TOOL_FAILED.
 */
async function save(action: string, work: () => Response<unknown>, taken = TOOL_FAILED): Promise<Sentence> {
  const written = await write(action, work)
  if (written.state === 'ready') return null
  return written.state === 'failed' && written.why === 'taken' ? taken : TOOL_FAILED
}

/** For changes that ask their rows back: no row means that somebody was faster. */
async function change(action: string, work: () => Response<unknown[]>, gone: string): Promise<Sentence> {
  // The work has to end in a `select`, since the number of rows returned is the whole test: an
  // update that matches nothing is no error to the server.
  const written = await write(action, work)
  if (written.state !== 'ready') return TOOL_FAILED
  return written.value.length > 0 ? null : gone
}

// The body, and what the tools may show ----------------------------------------------------------------------------

export type BodyProfile = {
  heightCm: number | null
  showBmi: boolean
  glassMl: number
  waterGoalMl: number
  fastingOn: boolean
}

/**
 * The same settings under the names of the database columns. `saveProfile` takes these, not the
 * camel-case ones of BodyProfile.
 */
type ProfileColumns = {
  height_cm: number | null
  show_bmi: boolean
  glass_ml: number
  water_goal_ml: number
  fasting_on: boolean
}

/**
 * Stands in when there is no row, and also when the read failed or the table is missing. A caller
 * has to look at the flags to tell a new user from a lost connection.
 */
const NO_PROFILE: BodyProfile = {
  heightCm: null,
  showBmi: false,
  glassMl: DEFAULT_GLASS_ML,
  waterGoalMl: DEFAULT_WATER_GOAL_ML,
  fastingOn: false,
}

export async function loadProfile(uid: string): Promise<{ profile: BodyProfile } & Loaded> {
  const { data: row, ...state } = await load(() =>
    backend
      .from('body_profile')
      .select('height_cm, show_bmi, glass_ml, water_goal_ml, fasting_on')
      .eq('user_id', uid)
      .maybeSingle(),
  )
  if (!row) return { profile: NO_PROFILE, ...state }
  // An empty height must stay null; `Number(null)` would make it 0 cm.
  const profile = {
    heightCm: row.height_cm === null ? null : Number(row.height_cm),
    showBmi: row.show_bmi,
    glassMl: row.glass_ml,
    waterGoalMl: row.water_goal_ml,
    fastingOn: row.fasting_on,
  }
  return { profile, ...state }
}

/**
 * One row per user: the first save creates it, and later ones change just the columns given.
 * Saving the glass size therefore leaves the weight choice as it was.
 */
const putProfile = (action: string, row: { user_id: string; weight_on_day?: boolean } & Partial<ProfileColumns>) =>
  save(action, () => backend.from('body_profile').upsert(row, { onConflict: 'user_id' }))

export const saveProfile = (uid: string, fields: Partial<ProfileColumns>): Promise<Sentence> =>
  putProfile('save profile', { ...fields, user_id: uid })

/**
 * The user's id is part of the key, so two accounts on one phone don't read each other's choice.
 */
const weightOnDayKey = (uid: string) => `wendlow:body:weight-on-day:${uid}`
/**
 * Lives as long as the loaded module. Once the server has said that the profile is missing,
 * `loadWeightOnDay` stops asking until the app starts afresh.
 */
let profileMissing = false

/**
 * Anything but "1" or "0", including a store that can't be read, counts as not known, not as off.
 */
async function rememberedWeightOnDay(uid: string): Promise<boolean | null> {
  const kept = await store.get(weightOnDayKey(uid)).catch(() => null)
  return kept === '1' || kept === '0' ? kept === '1' : null
}

/**
 * A failed store write is swallowed, since the phone's copy is a fallback and must not make a
 * successful read or save look failed.
 */
const rememberWeightOnDay = (uid: string, on: boolean) =>
  store.set(weightOnDayKey(uid), on ? '1' : '0').catch(() => undefined)

/** Whether the day page lists the day's weight; null when that can't be told. */
export async function loadWeightOnDay(uid: string): Promise<boolean | null> {
  if (profileMissing) return null
  const { data, available, failed } = await load(() =>
    backend.from('body_profile').select('weight_on_day').eq('user_id', uid).maybeSingle(),
  )
  profileMissing = !available
  if (!available) return null
  // A failed request falls back on the last answer kept on this phone, which can itself be null.
  if (failed) return rememberedWeightOnDay(uid)
  // No row, or a row without a value, means on. Just a stored false turns it off.
  const on = data?.weight_on_day !== false
  await rememberWeightOnDay(uid, on)
  return on
}

/**
 * For callers that need a plain yes or no: not known becomes yes, in line with the default above.
 */
export const weightOnDayChoice = async (uid: string): Promise<boolean> => (await loadWeightOnDay(uid)) ?? true

export async function setWeightOnDay(uid: string, on: boolean): Promise<Sentence> {
  const failed = await putProfile('save weight on day', { user_id: uid, weight_on_day: on })
  // Remembered after the server has accepted it, so a refused change doesn't come back later as
  // the offline answer.
  if (failed === null) await rememberWeightOnDay(uid, on)
  return failed
}

// Water ------------------------------------------------------------------------------------------------------------

export type WaterLog = { id: string; ml: number; created_at: string }

/** A day's glasses, oldest first. */
export async function loadWater(uid: string, day: string): Promise<{ logs: WaterLog[] } & Loaded> {
  const { data, ...state } = await load(() =>
    backend
      .from('water_logs')
      .select('id, ml, created_at')
      .eq('user_id', uid)
      .eq('local_date', day)
      .order('created_at'),
  )
  return { logs: data ?? [], ...state }
}

/** How much was drunk on each day that has a glass. */
export async function loadWaterDays(
  uid: string,
  from: string,
  to: string,
): Promise<{ byDate: Map<string, number> } & Loaded> {
  const { data, ...state } = await load(() =>
    backend
      .from('water_logs')
      .select('local_date, ml')
      .eq('user_id', uid)
      .gte('local_date', from)
      .lte('local_date', to),
  )
  const byDate = new Map<string, number>()
  // Glasses of one day add up: 250, 250 and 330 ml give 830. A day without a glass has no key,
  // which leaves it to the caller to read that as zero.
  for (const { local_date, ml } of data ?? []) byDate.set(local_date, (byDate.get(local_date) ?? 0) + ml)
  return { byDate, ...state }
}

/** Can be sent again with the same id: the glass is stored once. */
export async function addWater(
  uid: string,
  ml: number,
  at = new Date(),
  id = uuidv4(),
): Promise<{ id: string; error: null } | { id: null; error: string }> {
  // The day is taken from the moment of drinking, not of sending, so a retry after midnight with
  // the same `at` keeps its day.
  const glass = { id, user_id: uid, local_date: isoDay(at), ml: Math.round(ml) }
  const error = await save('add water', () =>
    backend.from('water_logs').upsert(glass, { onConflict: 'id', ignoreDuplicates: true }),
  )
  // The id comes back only on success. A caller that wants to retry safely has to make the id
  // itself and pass it each time, or a new one is drawn.
  return error === null ? { id, error } : { id: null, error }
}

export const removeWater = (id: string): Promise<Sentence> =>
  save('remove water', () => backend.from('water_logs').delete().eq('id', id))

// Sleep ------------------------------------------------------------------------------------------------------------

export const NIGHT_OPEN = "A night is already open. Tap I'm up first."
export const NIGHT_TOO_LONG = 'That night ran over 20 hours, so it was not kept.'
const NIGHT_CLOSED = 'That night was already closed.'
const NIGHT_TOO_SHORT = 'That night was under a minute, so it was not kept.'

type NightRow = {
  id: string
  local_date: string | null
  bed_at: string
  wake_at: string | null
  quality: number | null
  note: string | null
}
/** A night is open until it has a `wake_at`; its minutes are null as long. */
export type SleepLog = NightRow & { minutes: number | null }

const NIGHT = 'id, local_date, bed_at, wake_at, quality, note'

/**
 * Adds the length when a row is read, so it can't disagree with the stored ends. An open night
 * gives null here, as does one outside the limits of `loggedSleepMinutes`.
 */
const withMinutes = (night: NightRow): SleepLog => ({
  ...night,
  minutes: loggedSleepMinutes(Date.parse(night.bed_at), night.wake_at ? Date.parse(night.wake_at) : null),
})

export async function loadOpenNight(uid: string): Promise<{ open: SleepLog | null } & Loaded> {
  const { data, ...state } = await load(() =>
    backend.from('sleep_logs').select(NIGHT).eq('user_id', uid).is('wake_at', null).maybeSingle(),
  )
  return { open: data && withMinutes(data), ...state }
}

/** The nights that ended between two days, both included. */
export async function loadSleepLogs(uid: string, from: string, to: string): Promise<{ logs: SleepLog[]; ok: boolean }> {
  // Days are matched on `local_date`, which `wakeUp` and `logNight` set to the day of waking: a
  // night from Monday 23:00 to Tuesday 7:00 is found under Tuesday.
  const { data, failed } = await load(() =>
    backend
      .from('sleep_logs')
      .select(NIGHT)
      .eq('user_id', uid)
      .gte('local_date', from)
      .lte('local_date', to)
      .not('wake_at', 'is', null)
      .order('bed_at'),
  )
  // A missing table gives an empty list with `ok` true, because it isn't counted as a failure.
  return { logs: (data ?? []).map(withMinutes), ok: !failed }
}

/**
 * Stores no day yet, as it is the waking that decides it. A refusal as taken means that a night is
 * still open.
 */
export const goToBed = (uid: string, at = new Date()): Promise<Sentence> =>
  save('go to bed', () => backend.from('sleep_logs').insert({ user_id: uid, bed_at: at.toISOString() }), NIGHT_OPEN)

/** Closes the open night. What can't have been a night is dropped, so that the next one can begin. */
export async function wakeUp(
  night: Pick<SleepLog, 'id' | 'bed_at'>,
  at = new Date(),
): Promise<{ error: Sentence; kept: boolean }> {
  const bed = Date.parse(night.bed_at)
  // A night from 22:00 to 19:00 is 1260 minutes, over the limit of 1200, so the row is deleted.
  // Left open, it would block the next bedtime.
  if (loggedSleepMinutes(bed, at.getTime()) === null) {
    // Only while it is open: another phone may have closed it in time, and this one not know.
    const failed = await change(
      'drop long night',
      () => backend.from('sleep_logs').delete().eq('id', night.id).is('wake_at', null).select('id'),
      NIGHT_CLOSED,
    )
    // Null stands for too short as well as too long. Nothing between one minute and 20 hours gets
    // here, so one hour separates the two cases.
    const ranLong = at.getTime() - bed > 3_600_000
    // A failed delete has its own sentence, which goes before the reason. `kept` is false either
    // way, so `error` is what tells whether the row is gone.
    return { error: failed ?? (ranLong ? NIGHT_TOO_LONG : NIGHT_TOO_SHORT), kept: false }
  }
  // End and day are written together and only onto an open row. If another phone was first, no row
  // comes back, its wake time stays, and the user reads that the night was already closed.
  const error = await change(
    'wake up',
    () =>
      backend
        .from('sleep_logs')
        .update({ wake_at: at.toISOString(), local_date: isoDay(at) })
        .eq('id', night.id)
        .is('wake_at', null)
        .select('id'),
    NIGHT_CLOSED,
  )
  return { error, kept: error === null }
}

/** Leaves the note alone unless one is given; null empties it. */
export function rateNight(id: string, quality: number | null, note?: string | null): Promise<Sentence> {
  // Leaving `note` out keeps the stored one, while null or mere spaces clear it. Quality is
  // written each time, so passing null removes an earlier rating.
  const rating = note === undefined ? { quality } : { quality, note: note?.trim() || null }
  return change(
    'rate night',
    () => backend.from('sleep_logs').update(rating).eq('id', id).select('id'),
    'That night is not here any more.',
  )
}

/** Records a whole night typed afterwards, its ends in milliseconds. The same night typed again is the same row. */
export async function logNight(uid: string, bed: number, wake: number, quality: number | null): Promise<Sentence> {
  if (loggedSleepMinutes(bed, wake) === null) return 'Bedtime must be before waking, and under 20 hours.'
  // Allows a minute of slack: at 7:00 a wake time of 7:01 still passes and 7:02 doesn't.
  if (wake > Date.now() + 60_000) return 'That wake time has not happened yet.'
  // The id is derived from the user and both ends, so typing the same night again leads to the
  // same id. Changing either end by a minute makes another night.
  const night = {
    id: uuidOf(`night:${uid}:${bed}:${wake}`),
    user_id: uid,
    bed_at: new Date(bed).toISOString(),
    wake_at: new Date(wake).toISOString(),
    local_date: dayOf(wake),
    quality,
  }
  const saved = await addOnce('sleep_logs', night, { again: 'new', tells: ['bed_at', 'wake_at'] })
  return logged('log night', saved).state === 'ready' ? null : TOOL_FAILED
}

export const removeNight = (id: string): Promise<Sentence> =>
  save('remove night', () => backend.from('sleep_logs').delete().eq('id', id))

// Fasts ------------------------------------------------------------------------------------------------------------

export const FAST_RUNNING = 'A fast is already running.'

export type Fast = {
  id: string
  started_at: string
  ended_at: string | null
  local_date: string | null
  target_min: number | null
  note: string | null
}

/** The running fast and the past ones, newest first. */
export async function loadFasts(uid: string, limit = 20): Promise<{ open: Fast | null; past: Fast[] } & Loaded> {
  // The limit counts the running fast too: with the default of 20 and one running, at most 19 past
  // ones come back.
  const { data, ...state } = await load(() =>
    backend
      .from('fasts')
      .select('id, started_at, ended_at, local_date, target_min, note')
      .eq('user_id', uid)
      .order('started_at', { ascending: false })
      .limit(limit),
  )
  const fasts = data ?? []
  return {
    open: fasts.find((fast) => !fast.ended_at) ?? null,
    past: fasts.filter((fast) => fast.ended_at),
    ...state,
  }
}

export async function startFast(uid: string, targetMin: number | null, at = new Date()): Promise<Sentence> {
  // Both bounds are allowed, 720 and 1440 minutes. Written as a negated range, it also turns away
  // NaN, which would slip through two plain comparisons.
  if (targetMin !== null && !(targetMin >= FAST_MIN_H * 60 && targetMin <= FAST_MAX_H * 60)) {
    return 'A target between 12 and 24 hours, or none.'
  }
  const fast = { user_id: uid, started_at: at.toISOString(), target_min: targetMin }
  return save('start fast', () => backend.from('fasts').insert(fast), FAST_RUNNING)
}

/**
 * The filter on an empty end keeps the first end: a second tap, or a tap on another phone, changes
 * nothing and gets the sentence below. The fast is filed under the day it ended.
 */
export const endFast = (id: string, at = new Date()): Promise<Sentence> =>
  change(
    'end fast',
    () =>
      backend
        .from('fasts')
        .update({ ended_at: at.toISOString(), local_date: isoDay(at) })
        .eq('id', id)
        .is('ended_at', null)
        .select('id'),
    'That fast had already ended.',
  )

/** Ends a fast that was left running, as of its longest length. True when it ended now. */
export async function closeLongFast(fast: Pick<Fast, 'id' | 'started_at'>, nowMs = Date.now()): Promise<boolean> {
  // The end is counted from the start, not from now: a fast begun Monday at 20:00 ends Wednesday
  // at 8:00, 36 hours later, even if the app is opened on Friday.
  const end = Date.parse(fast.started_at) + FAST_AUTO_END_MIN * 60_000
  // False covers three cases: too early, already ended elsewhere, or not saved. The write is not
  // attempted before the end is reached.
  return nowMs >= end && (await endFast(fast.id, new Date(end))) === null
}

export const removeFast = (id: string): Promise<Sentence> =>
  save('remove fast', () => backend.from('fasts').delete().eq('id', id))
