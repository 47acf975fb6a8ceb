import { isoDay, shiftDay } from '@/core/days'

/** The most photos one day holds. The server keeps to it too. */
export const DAY_PHOTO_CAP = 24

const FIRST_YEAR = 1990

const MONTHS = [
  'January',
  'February',
  'March',
  'April',
  'May',
  'June',
  'July',
  'August',
  'September',
  'October',
  'November',
  'December',
]

type CameraNotes = Record<string, unknown>

/** Where a photo belongs: the day on its camera's clock, or the one that the person chose. */
export type PhotoDate = { localDate: string; takenAt: string | null; dateSource: 'photo' | 'chosen' }

export type AddDayPhotosResult = {
  added: number
  /** On their day already. */
  already: number
  /** Their day held all it can. */
  full: number
  failed: number
  /** A failure looked like one of the network. */
  offline: boolean
}

function noteOf(notes: CameraNotes, name: string): string {
  const nested = notes['{Exif}'] as CameraNotes | null | undefined
  const value = typeof notes[name] === 'string' ? notes[name] : nested?.[name]
  return typeof value === 'string' ? value.trim() : ''
}

/**
 * When the camera says that a photo was taken. The day is the one on the camera's own clock: a photo of a late evening
 * abroad stays on that evening.
 */
export function exifPhotoDate(
  notes: CameraNotes | null | undefined,
  now = new Date(),
): (Pick<PhotoDate, 'localDate'> & { takenAt: string }) | null {
  if (!notes || typeof notes !== 'object') return null
  const tomorrow = shiftDay(isoDay(now), 1)
  for (const event of ['Original', 'Digitized']) {
    const written = /^(\d{4}):(\d\d):(\d\d)[ T](\d\d):(\d\d)(?::(\d\d))?/.exec(noteOf(notes, `DateTime${event}`))
    if (!written) continue
    const [year = 0, month = 0, date = 0, hour = 0, minute = 0, second = 0] = written
      .slice(1)
      .map((n) => Number(n ?? 0))
    const localDate = written.slice(1, 4).join('-')
    const real = shiftDay(localDate, 0) === localDate && hour < 24 && minute < 60 && second < 60
    if (!real || year < FIRST_YEAR || localDate > tomorrow) continue

    const offset = /^([+-])(\d\d):?(\d\d)$/.exec(noteOf(notes, `OffsetTime${event}`))
    const minutes = offset ? Number(`${offset[1]}1`) * (Number(offset[2]) * 60 + Number(offset[3])) : 0
    const takenAt = offset
      ? new Date(Date.UTC(year, month - 1, date, hour, minute - minutes, second))
      : new Date(year, month - 1, date, hour, minute, second)
    return { localDate, takenAt: takenAt.toISOString() }
  }
  return null
}

export function photoDay(notes: CameraNotes | null | undefined, chosenDay: string, now = new Date()): PhotoDate {
  const taken = exifPhotoDate(notes, now)
  return taken ? { ...taken, dateSource: 'photo' } : { localDate: chosenDay, takenAt: null, dateSource: 'chosen' }
}

/** Tells a photo that is on its day already. Null: too little is known of it to tell. */
export const photoFingerprint = (
  takenAt: string | null,
  width: number | null,
  height: number | null,
  bytes: number | null,
): string | null => (takenAt || bytes ? [takenAt, width, height, bytes].map((part) => part ?? '').join('|') : null)

export type DayCount = { date: string; count: number }

export function countByDay(days: readonly string[]): DayCount[] {
  const counts = new Map<string, number>()
  for (const day of days) counts.set(day, (counts.get(day) ?? 0) + 1)
  return [...counts].map(([date, count]) => ({ date, count })).sort((a, b) => (a.date < b.date ? -1 : 1))
}

/** Whether some photos come from another day than the one they were picked on. */
export const needsWhere = (photos: readonly Pick<PhotoDate, 'localDate'>[], chosenDay: string): boolean =>
  photos.some(({ localDate }) => localDate !== chosenDay)

/** "5 March", or "5 March 2024". */
export function dayName(day: string, withYear = false): string {
  const [year, month, date] = day.split('-')
  return `${Number(date)} ${MONTHS[Number(month) - 1] ?? ''}${withYear ? ` ${year}` : ''}`
}

/** "3 from 5 March, 1 from 6 March". */
export const whereLine = (counts: readonly DayCount[]): string =>
  counts.map(({ date, count }) => `${count} from ${dayName(date)}`).join(', ')

export const photosLine = (count: number): string =>
  count === 1 ? 'A photo from this day' : `${count} photos from this day`

/** What became of photos that were to be added, a sentence for each outcome. */
export function addedLine({ added, already, full, failed }: AddDayPhotosResult): string {
  const sentences = [
    added > 0 && `${added} ${added === 1 ? 'photo' : 'photos'} added.`,
    already > 0 && (already === 1 ? '1 was already on its day.' : `${already} were already on their days.`),
    full > 0 && `${full} did not fit: a day holds ${DAY_PHOTO_CAP} photos.`,
    failed > 0 && `${failed} did not upload. Try again.`,
  ]
  return sentences.filter(Boolean).join(' ')
}
