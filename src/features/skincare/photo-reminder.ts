import { type Answer, failed } from '@/core/data/answer'
import { timeLabel, WEEKDAYS } from '@/core/days'
import { layNudges } from '@/features/notifications/nudges'
import { store } from '@/platform/store'

/** Once a week at this time, by the phone's clock. */
export type SkinPhotoNudge = {
  on: boolean
  /** From Sunday, 0. */
  weekday: number
  hour: number
  minute: number
}

/** Named in `joins.ts` too: it goes with whoever signs out. */
const KEY = 'wendlow:skin:photo-nudge'
const PREFIX = 'skin-photo:'
const WEEKS = 4

export function cleanSkinPhotoNudge(value: unknown): SkinPhotoNudge {
  const { on, weekday, hour, minute } = (value ?? {}) as Record<string, unknown>
  const upTo = (most: number, given: unknown, otherwise: number) =>
    Number.isInteger(given) && Number(given) >= 0 && Number(given) <= most ? Number(given) : otherwise
  return { on: on === true, weekday: upTo(6, weekday, 0), hour: upTo(23, hour, 9), minute: upTo(59, minute, 0) }
}

export async function loadSkinPhotoNudge(): Promise<Answer<SkinPhotoNudge>> {
  let text: string | null
  try {
    text = await store.get(KEY)
  } catch {
    return failed('refused', 'The phone could not read it')
  }
  try {
    return { state: 'ready', value: cleanSkinPhotoNudge(JSON.parse(text ?? 'null')) }
  } catch {
    return { state: 'ready', value: cleanSkinPhotoNudge(null) }
  }
}

/** Keeps the setting; `syncSkinPhotoNudge` then lays what it asks for. */
export async function saveSkinPhotoNudge(nudge: SkinPhotoNudge): Promise<Answer<null>> {
  try {
    await store.set(KEY, JSON.stringify(cleanSkinPhotoNudge(nudge)))
    return { state: 'ready', value: null }
  } catch {
    return failed('refused', 'The phone could not keep it')
  }
}

/** The next times, a week apart. */
export function nextWeeklyDates(now: Date, { weekday, hour, minute }: SkinPhotoNudge, count: number): Date[] {
  const days = (weekday - now.getDay() + 7) % 7
  const at = (later: number) => new Date(now.getFullYear(), now.getMonth(), now.getDate() + later, hour, minute)
  const first = at(days) > now ? days : days + 7
  return Array.from({ length: count }, (_, week) => at(first + 7 * week))
}

/**
 * Lays the next weeks' reminders, or takes them back where none are wanted. False when not all of them could be laid. It
 * runs whenever the app is opened, so that the weeks never run out.
 */
export async function syncSkinPhotoNudge(userId: string, now = new Date()): Promise<boolean> {
  let wanted = -1
  const laid = await layNudges(PREFIX, async () => {
    const nudge = userId ? await loadSkinPhotoNudge() : null
    if (nudge && nudge.state !== 'ready') return null
    const dates = nudge?.value.on ? nextWeeklyDates(now, nudge.value, WEEKS) : []
    wanted = dates.length
    return dates.map((at) => ({
      kind: 'skin photo',
      at,
      own: true,
      key: `${PREFIX}weekly`,
      content: {
        title: 'Skin photo',
        body: 'A quick photo for your skin diary.',
        data: { url: '/skincare-photos' },
      },
    }))
  })
  return laid === wanted
}

/** "Every Sunday at 9:00 am". */
export const skinPhotoNudgeLine = ({ on, weekday, hour, minute }: SkinPhotoNudge): string =>
  on ? `Every ${WEEKDAYS[weekday]} at ${timeLabel(hour, minute)}` : 'Off'
