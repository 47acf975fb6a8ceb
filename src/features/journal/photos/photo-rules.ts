import type { PhotoDate } from '@/core/files/photo-day'

/** The most photos one day holds. The server keeps to it too. */
export const DAY_PHOTO_CAP = 24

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

/** "3 from 5 March, 1 from 6 March". Days of another year than that of the page have it beside them. */
export const whereLine = (counts: readonly DayCount[], page: string): string =>
  counts.map(({ date, count }) => `${count} from ${dayName(date, date.slice(0, 4) !== page.slice(0, 4))}`).join(', ')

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
