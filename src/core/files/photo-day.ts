import { isoDay, shiftDay } from '../days'

const FIRST_YEAR = 1990

type CameraNotes = Record<string, unknown>

/** Where a photo belongs: the day on its camera's clock, or the one that the person chose. */
export type PhotoDate = { localDate: string; takenAt: string | null; dateSource: 'photo' | 'chosen' }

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
