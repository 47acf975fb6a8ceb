import { wordsOrNull } from '@/core/cut-text'
import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { isOffline } from '@/core/data/copies'
import { surely } from '@/core/data/last-press'
import { type Failure, isMissing } from '@/core/data/missing'
import { oneAtATime } from '@/core/data/one-at-a-time'
import { writeOver } from '@/core/data/write-over'
import { addOnce, deleteOne, updateOne } from '@/core/data/writes'
import { fileStamp } from '@/core/files/kept-photos'
import { type PhotoDate, photoDay } from '@/core/files/photo-day'
import { addPhotoRow } from '@/core/files/photo-rows'
import { uploadPhoto } from '@/core/files/photos'
import { makeFileSigner } from '@/core/files/signed-files'
import { uuidv4 } from '@/core/ids'
import { lostPhotos, type PickedPhoto, pickPhotos } from '@/platform/photos'
import { type AddDayPhotosResult, DAY_PHOTO_CAP, photoFingerprint } from './photo-rules'

// Photos that a person files under a day: a row here, and a file in a private bucket.

export const DAY_PHOTOS_BUCKET = 'day-photos'

const MOST_PICKED = 30
const MOST_LISTED = 30
const MOST_SKIPPED = 200
export const MAX_CAPTION = 500
const FULL = 'day_photos_full'

export type DayPhotoRow = {
  id: string
  local_date: string
  path: string
  taken_at: string | null
  /** Whether the photo's own date put it on its day, or the person. */
  date_source: PhotoDate['dateSource']
  caption: string | null
  width: number | null
  height: number | null
  hidden_from_resurface: boolean
  created_at: string
}

export type PickedDayPhoto = PhotoDate & {
  uri: string
  width: number | null
  height: number | null
  bytes: number | null
  mimeType: string | null
  fingerprint: string | null
}

/** Missing: the server has no day photos, and the feature hides. */
export type PhotosLoad<T> = { state: 'ready'; value: T } | { state: 'missing' } | { state: 'failed' }

const COLUMNS =
  'id, local_date, path, taken_at, date_source, caption, width, height, hidden_from_resurface, created_at' as const

const bucket = () => backend.storage.from(DAY_PHOTOS_BUCKET)
const rows = () => backend.from('day_photos')

const signer = makeFileSigner(DAY_PHOTOS_BUCKET)
export const signDayPhoto = signer.sign
export const forgetSignedDayPhoto = signer.forget

// Reading ----------------------------------------------------------------------------------------------------------

async function load<T>(asked: () => PromiseLike<{ data: T; error: Failure }>): Promise<PhotosLoad<NonNullable<T> | T>> {
  try {
    const { data, error } = await asked()
    if (!error) return { state: 'ready', value: data }
    return { state: isMissing(error) ? 'missing' : 'failed' }
  } catch {
    return { state: 'failed' }
  }
}

let seen = false

/** Whether the server has answered with day photos since the app started. */
export const memoriesSeen = (): boolean => seen

/** A day's photos in the order they were taken, those without a time last. */
export async function listDayPhotos(userId: string, day: string): Promise<PhotosLoad<DayPhotoRow[]>> {
  const answer = await load(() =>
    rows()
      .select(COLUMNS)
      .eq('user_id', userId)
      .eq('local_date', day)
      .order('taken_at', { nullsFirst: false })
      .order('created_at')
      .limit(MOST_LISTED),
  )
  if (answer.state === 'ready') seen = true
  return answer as PhotosLoad<DayPhotoRow[]>
}

export const getDayPhoto = (userId: string, id: string): Promise<PhotosLoad<DayPhotoRow | null>> =>
  load(() => rows().select(COLUMNS).eq('user_id', userId).eq('id', id).maybeSingle()) as Promise<
    PhotosLoad<DayPhotoRow | null>
  >

export async function memoriesReady(userId: string): Promise<boolean> {
  return (await load(() => rows().select('id').eq('user_id', userId).limit(1))).state === 'ready'
}

// Picking and adding -----------------------------------------------------------------------------------------------

const placeOf = (userId: string, day: string) => `day-photos:${userId}:${day}`

/** Lets the person choose photos, each dated by its camera or else for this day. Null when they chose none. */
export const pickDayPhotos = async (userId: string, chosenDay: string): Promise<PickedDayPhoto[] | null> =>
  dated(await pickPhotos({ limit: MOST_PICKED, quality: 0.7, place: placeOf(userId, chosenDay) }), chosenDay)

/** What was chosen for this day while the phone had closed the app. */
export const lostDayPhotos = async (userId: string, chosenDay: string): Promise<PickedDayPhoto[] | null> =>
  dated(await lostPhotos(placeOf(userId, chosenDay)), chosenDay)

function dated(photos: PickedPhoto[], chosenDay: string): PickedDayPhoto[] | null {
  if (photos.length === 0) return null
  const now = new Date()
  return photos.map(({ uri, width, height, bytes, type, exif }) => {
    const date = photoDay(exif, chosenDay, now)
    const fingerprint = photoFingerprint(date.takenAt, width, height, bytes)
    return { ...date, uri, width: width || null, height: height || null, bytes, mimeType: type, fingerprint }
  })
}

async function store(userId: string, photo: PickedDayPhoto): Promise<'added' | 'full' | 'failed' | 'offline'> {
  const { localDate, takenAt, dateSource, width, height, fingerprint } = photo
  const id = uuidv4()
  const stored = await addPhotoRow(
    await uploadPhoto(photo.uri, DAY_PHOTOS_BUCKET, `${userId}/${localDate}-${fileStamp()}`),
    async (path, bytes) => {
      const row = {
        id,
        user_id: userId,
        local_date: localDate,
        path,
        taken_at: takenAt,
        date_source: dateSource,
        source: 'phone',
        width,
        height,
        bytes,
        fingerprint,
      }
      const added = await addOnce('day_photos', row, { tells: [], back: ['path'] })
      return mapAnswer(added, (value) => value.path)
    },
    (path) => bucket().remove([path]),
  )
  if ('path' in stored) return 'added'
  if ('offline' in stored) return 'offline'
  return 'message' in stored && stored.message?.includes(FULL) ? 'full' : 'failed'
}

const inTurn = oneAtATime()

/**
 * Adds photos to their own days, or all to a chosen one. Those that are on their day already stay single, so a failed
 * add can be repeated with the same photos. Adds wait for each other: each then knows what the one before has stored.
 */
export const addDayPhotos = (userId: string, picked: PickedDayPhoto[], chosenDay?: string | null) =>
  inTurn(() => add(userId, picked, chosenDay))

async function add(userId: string, picked: PickedDayPhoto[], chosenDay?: string | null): Promise<AddDayPhotosResult> {
  const result: AddDayPhotosResult = { added: 0, already: 0, full: 0, failed: 0, offline: false }
  const photos = chosenDay
    ? picked.map((photo) => ({ ...photo, localDate: chosenDay, dateSource: 'chosen' as const }))
    : picked
  const days = [...new Set(photos.map(({ localDate }) => localDate))]
  const stored = await rows()
    .select('local_date, fingerprint')
    .eq('user_id', userId)
    .in('local_date', days)
    .limit(days.length * MOST_LISTED)
  if (stored.error) return { ...result, failed: photos.length, offline: isOffline(stored) }

  const counts = new Map<string, number>()
  const known = new Set<string>()
  const note = (day: string, fingerprint: string | null) => {
    counts.set(day, (counts.get(day) ?? 0) + 1)
    if (fingerprint) known.add(`${day}|${fingerprint}`)
  }
  for (const row of stored.data) note(row.local_date, row.fingerprint)

  for (const photo of photos) {
    const { localDate, fingerprint } = photo
    if (fingerprint && known.has(`${localDate}|${fingerprint}`)) result.already += 1
    else if ((counts.get(localDate) ?? 0) >= DAY_PHOTO_CAP) result.full += 1
    else {
      const outcome = await store(userId, photo)
      if (outcome === 'added') note(localDate, fingerprint)
      if (outcome === 'offline') result.offline = true
      result[outcome === 'offline' ? 'failed' : outcome] += 1
    }
  }
  return result
}

// Changing ---------------------------------------------------------------------------------------------------------

type Change = { hidden_from_resurface: boolean } | { local_date: string; date_source: string }

async function change(userId: string, id: string, columns: Change): Promise<'ok' | 'full' | 'failed'> {
  const answer = await surely(`day photo ${id}`, () => updateOne('day_photos', { id, user_id: userId }, columns))
  if (answer.state === 'ready') return 'ok'
  return answer.state === 'failed' && answer.message?.includes(FULL) ? 'full' : 'failed'
}

type Captioned = { caption?: string | null }
const captionOf = ({ caption }: Captioned) => ({ caption: wordsOrNull(caption, MAX_CAPTION) })

/** Writes a photo's words over those that were `seen`. */
export const saveCaption = (userId: string, id: string, caption: string, seen: Captioned[]): Promise<Answer<unknown>> =>
  writeOver('day_photos', { id, user_id: userId }, captionOf({ caption }), { seen: seen.map(captionOf) })

export const moveDayPhoto = (userId: string, id: string, day: string) =>
  change(userId, id, { local_date: day, date_source: 'chosen' })

/** Hidden photos stay on their day, and never come back by themselves. */
export const setHiddenFromResurface = async (userId: string, id: string, hidden: boolean): Promise<boolean> =>
  (await change(userId, id, { hidden_from_resurface: hidden })) === 'ok'

/** The row goes first: a file without a row is seen by nobody, a row without its file would be a broken picture. */
export async function deleteDayPhoto(userId: string, { id, path }: Pick<DayPhotoRow, 'id' | 'path'>): Promise<boolean> {
  const gone = await deleteOne('day_photos', { id, user_id: userId })
  if (gone.state !== 'ready') return false
  const removed = await bucket()
    .remove([path])
    .catch(() => null)
  if (removed?.error) console.warn('[memories] file left after its row went', removed.error.message)
  forgetSignedDayPhoto(path)
  return true
}

// On this day ------------------------------------------------------------------------------------------------------

export type ResurfacingPhoto = Pick<DayPhotoRow, 'id' | 'local_date' | 'path'>

/** The photos of these days that may come back. Throws when they can't be read. */
export async function resurfaceablePhotos(userId: string, days: string[]): Promise<ResurfacingPhoto[]> {
  if (days.length === 0) return []
  const { data, error } = await rows()
    .select('id, local_date, path')
    .eq('user_id', userId)
    .in('local_date', days)
    .eq('hidden_from_resurface', false)
    .order('taken_at', { nullsFirst: false })
    .limit(days.length * DAY_PHOTO_CAP)
  if (isMissing(error)) return []
  if (error) throw new Error('day_photos read failed')
  return data
}

const skips = () => backend.from('resurface_skips')

/** Keeps a day from coming back. */
export async function skipDay(userId: string, day: string): Promise<boolean> {
  const skip = () =>
    skips().upsert({ user_id: userId, local_date: day }, { onConflict: 'user_id,local_date', ignoreDuplicates: true })
  return (await surely(`skipped day ${day}`, () => ask(skip()))).state === 'ready'
}

export async function bringBackDay(userId: string, day: string): Promise<boolean> {
  const back = () => ask(skips().delete().eq('user_id', userId).eq('local_date', day))
  return (await surely(`skipped day ${day}`, back)).state === 'ready'
}

/** Which of these days are kept away. Not ready: the server has no such list. Null when it can't be read. */
export async function skippedAmong(
  userId: string,
  days: string[],
): Promise<{ skipped: Set<string>; ready: boolean } | null> {
  // Asked without a day too, for one that nobody skips: the answer still tells whether the list exists.
  const answer = await load(() =>
    skips()
      .select('local_date')
      .eq('user_id', userId)
      .in('local_date', days.length > 0 ? days : ['1970-01-01']),
  )
  if (answer.state === 'failed') return null
  const skipped = answer.state === 'ready' ? (answer.value ?? []) : []
  return { skipped: new Set(skipped.map((row) => row.local_date)), ready: answer.state === 'ready' }
}

/** The days kept away, newest first. */
export async function listSkippedDays(userId: string): Promise<PhotosLoad<string[]>> {
  const answer = await load(() =>
    skips().select('local_date').eq('user_id', userId).order('local_date', { ascending: false }).limit(MOST_SKIPPED),
  )
  if (answer.state !== 'ready') return answer
  return { state: 'ready', value: (answer.value ?? []).map((row) => row.local_date) }
}
