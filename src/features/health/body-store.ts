/*
 * Reads and writes a person's one row in body_profile, and translates between its column names and
 * the app's. Writes go through putProfile, which answers null when saved and a sentence when not.
 * The weight-on-day choice has its own path: it is also remembered on the device, for when the
 * server can't be read.
 */
import { backend } from '@/core/data/backend'
import { changed } from '@/core/data/changed'
import { failureWords } from '@/core/data/failure-words'
import { surely } from '@/core/data/last-press'
import { store } from '@/platform/store'
import { forgetDayCopies } from './day-copies'
import { DEFAULT_GLASS_ML, DEFAULT_WATER_GOAL_ML } from './tool-rules'
import { type Loaded, load, type Sentence, write } from './tool-writes'

export type BodyProfile = {
  heightCm: number | null
  showBmi: boolean
  glassMl: number
  waterGoalMl: number
  fastingOn: boolean
}

type ProfileColumns = {
  height_cm: number | null
  show_bmi: boolean
  glass_ml: number
  water_goal_ml: number
  fasting_on: boolean
}

/**
 * Stands in whenever no row comes back, so callers need the load state beside it to tell a new
 * person from a failed read.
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
  // Height is checked for null first because Number(null) is 0, which would pass for a real
  // height.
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
 * The weight_on_day column is kept out of ProfileColumns, so that it is saved through
 * setWeightOnDay, which keeps the remembered copy in step.
 */
type ProfileRow = { user_id: string; weight_on_day?: boolean } & Partial<ProfileColumns>

/**
 * The upsert touches only the columns in the row, so saving a height leaves show_bmi as it was.
 */
async function putProfile(action: string, row: ProfileRow): Promise<Sentence> {
  const put = () => write(action, () => backend.from('body_profile').upsert(row, { onConflict: 'user_id' }))
  const saved = await surely(`body_profile ${row.user_id}`, put)
  if (saved.state === 'ready') return null
  // It may have arrived all the same.
  changed('body_profile')
  return failureWords(saved)
}

/**
 * The uid comes after the spread, so nothing in fields can point the write at another row.
 */
export const saveProfile = (uid: string, fields: Partial<ProfileColumns>): Promise<Sentence> =>
  putProfile('save profile', { ...fields, user_id: uid })

const weightOnDayKey = (uid: string) => `wendlow:body:weight-on-day:${uid}`
/**
 * Shared by all users of the running app. Once true it stays true, because loadWeightOnDay then
 * returns before it asks again.
 */
let profileMissing = false

/**
 * Anything but '1' or '0', a failed read included, is null and not false.
 */
async function rememberedWeightOnDay(uid: string): Promise<boolean | null> {
  const kept = await store.get(weightOnDayKey(uid)).catch(() => null)
  return kept === '1' || kept === '0' ? kept === '1' : null
}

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
  if (failed) return rememberedWeightOnDay(uid)
  // A missing row or a null column counts as on; only a stored false turns it off.
  const on = data?.weight_on_day !== false
  await rememberWeightOnDay(uid, on)
  return on
}

export const weightOnDayChoice = async (uid: string): Promise<boolean> => (await loadWeightOnDay(uid)) ?? true

/**
 * The device copy changes only after the server has taken the choice, otherwise a failed save
 * would come back later as the remembered answer. Day copies are forgotten only when the saved
 * choice is off.
 */
export async function setWeightOnDay(uid: string, on: boolean): Promise<Sentence> {
  const failed = await putProfile('save weight on day', { user_id: uid, weight_on_day: on })
  if (failed === null) await rememberWeightOnDay(uid, on)
  if (failed === null && !on) await forgetDayCopies(uid)
  return failed
}
