import { store } from '@/platform/store'

/** When the week is looked back on. It belongs to the phone, whoever is signed in. */
export type ReviewSettings = {
  /** 0 is Sunday. */
  weekday: number
  /** From then on the review waits, and the reminder comes. */
  hour: number
  remind: boolean
}

const KEYS = { weekday: 'wendlow:review:weekday', hour: 'wendlow:review:hour', remind: 'wendlow:review:remind' }
const DEFAULTS: ReviewSettings = { weekday: 0, hour: 19, remind: true }

function wholeIn(text: string | null, least: number, most: number, otherwise: number): number {
  const value = Number.parseInt(text ?? '', 10)
  return value >= least && value <= most ? value : otherwise
}

export async function loadReviewSettings(): Promise<ReviewSettings> {
  try {
    const [weekday, hour, remind] = await Promise.all(
      [KEYS.weekday, KEYS.hour, KEYS.remind].map((key) => store.get(key)),
    )
    return {
      weekday: wholeIn(weekday ?? null, 0, 6, DEFAULTS.weekday),
      hour: wholeIn(hour ?? null, 5, 22, DEFAULTS.hour),
      remind: remind !== 'false',
    }
  } catch {
    return DEFAULTS
  }
}

/** Rejects when the phone can't keep them. */
export const saveReviewSettings = ({ weekday, hour, remind }: ReviewSettings): Promise<void> =>
  store.setMany([
    [KEYS.weekday, String(weekday)],
    [KEYS.hour, String(hour)],
    [KEYS.remind, String(remind)],
  ])
