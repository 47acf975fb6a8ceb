import { cutText } from '@/core/cut-text'
import { ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { surely } from '@/core/data/last-press'
import { timeZone } from '@/core/days'
import { cleanJpegText } from '@/core/files/clean-photo'
import { uuidv4 } from '@/core/ids'
import { loadConfig } from '@/core/public-config'
import { heavyDay } from '@/features/health/heavy-day'
import { readBytes } from '@/platform/files'
import type { PickedPhoto } from '../photo-store'
import { cleanDishes, type NamedDish } from './dish-rules'
import type { NamingGates, PhotoPrefs } from './gate-rules'

const PHOTO_SWITCH = 'feature.photo_estimates.enabled'
const LONGEST_MS = 25_000

/** Null when it can't be read. */
export async function loadPhotoPrefs(uid: string): Promise<PhotoPrefs | null> {
  const answer = await ask(
    backend
      .from('body_prefs')
      .select('show_calories, photo_estimates_opt_in_at, adult_confirmed_at')
      .eq('user_id', uid)
      .maybeSingle(),
  )
  if (answer.state !== 'ready') return null
  return {
    showCalories: answer.value?.show_calories !== false,
    optedIn: !!answer.value?.photo_estimates_opt_in_at,
    adult: !!answer.value?.adult_confirmed_at,
  }
}

/** Null when it is saved, else the sentence to show. */
export async function optInPhotos(uid: string, adult: boolean): Promise<string | null> {
  const now = new Date().toISOString()
  const choice = {
    user_id: uid,
    photo_estimates_opt_in_at: now,
    updated_at: now,
    ...(adult && { adult_confirmed_at: now }),
  }
  const answer = await surely(`body_prefs ${uid}`, () =>
    ask(backend.from('body_prefs').upsert(choice, { onConflict: 'user_id' })),
  )
  if (answer.state === 'ready') return null
  if (answer.state === 'failed') console.info('[photo-dishes] opt in failed', answer.message)
  return 'Could not save that. Check your connection and try again.'
}

/** Everything that decides on naming a photo's dishes. What can't be read is in its way. */
export async function loadGates(uid: string): Promise<{ prefs: PhotoPrefs | null; gates: NamingGates }> {
  const [photosReady, estimatesReady, prefs, heavy, config] = await Promise.all([
    hasColumn(uid, 'photo_path'),
    hasColumn(uid, 'kcal_low'),
    loadPhotoPrefs(uid),
    heavyDay(uid),
    loadConfig(),
  ])
  return {
    prefs,
    gates: {
      photosReady,
      estimatesReady,
      showCalories: prefs?.showCalories ?? false,
      adult: prefs !== null && (prefs.adult || !prefs.optedIn),
      heavy,
      killSwitchOn: config?.[PHOTO_SWITCH] !== true,
    },
  }
}

async function hasColumn(uid: string, column: 'photo_path' | 'kcal_low'): Promise<boolean> {
  const answer = await ask(backend.from('food_logs').select(column).eq('user_id', uid).limit(1))
  return answer.state === 'ready'
}

export type NamingResult =
  | { kind: 'ok'; notFood: boolean; dishes: NamedDish[]; model: string | null }
  | { kind: 'blocked'; code: string }
  | { kind: 'failed' }

const FAILED: NamingResult = { kind: 'failed' }

/** Sends one photo to have its dishes named. */
export async function nameDishes(photo: PickedPhoto, signal?: AbortSignal): Promise<NamingResult> {
  if (photo.type && photo.type !== 'image/jpeg' && photo.type !== 'image/jpg') return FAILED
  try {
    const image = await cleanJpegText(photo.uri, await readBytes(photo.uri))
    if (!image) return FAILED
    const body = {
      image_b64: image,
      media_type: 'image/jpeg',
      tz: timeZone(),
      request_id: uuidv4(),
      client_resized: false,
    }
    if (signal?.aborted) return FAILED
    const { data } = await backend.functions.invoke('photo-dishes', { body, signal, timeout: LONGEST_MS })
    return resultOf(data)
  } catch {
    return FAILED
  }
}

function resultOf(reply: Record<string, unknown> | null): NamingResult {
  if (!reply) return FAILED
  const { ok, code, not_food, dishes, model } = reply
  if (ok !== true) return typeof code === 'string' ? { kind: 'blocked', code } : FAILED
  return {
    kind: 'ok',
    notFood: not_food === true,
    dishes: cleanDishes(dishes),
    model: typeof model === 'string' ? cutText(model, 80) : null,
  }
}
