/** What somebody chose about having the dishes of their photos named. */
export type PhotoPrefs = { showCalories: boolean; optedIn: boolean; adult: boolean }

/** All that decides whether naming is offered for a photo. */
export type NamingGates = {
  /** The server keeps photos of meals. */
  photosReady: boolean
  /** It keeps what was named in them. */
  estimatesReady: boolean
  showCalories: boolean
  /** Known to be an adult, or about to be asked. */
  adult: boolean
  /** Null when nobody can tell. */
  heavy: boolean | null
  /** The operator lets it rest for everybody. */
  killSwitchOn: boolean
}

export type Blocked = 'photos' | 'schema' | 'numbers_off' | 'not_adult' | 'heavy_day' | 'mood_unknown' | 'resting'

export const HEAVY_LINE = 'Today it can just be the photo. Numbers can wait.'
export const RESTING_LINE = 'Photo naming is resting right now. You can still keep the photo.'

/** The first thing in the way of naming a photo's dishes. */
export function canNameDishes(gates: NamingGates): { ok: true } | { ok: false; blocked: Blocked } {
  const inTheWay: [boolean, Blocked][] = [
    [!gates.photosReady, 'photos'],
    [!gates.estimatesReady, 'schema'],
    [!gates.showCalories, 'numbers_off'],
    [!gates.adult, 'not_adult'],
    [gates.heavy === true, 'heavy_day'],
    [gates.heavy !== false, 'mood_unknown'],
    [gates.killSwitchOn, 'resting'],
  ]
  const first = inTheWay.find(([holds]) => holds)
  return first ? { ok: false, blocked: first[1] } : { ok: true }
}

/** What is said of it; most of it is nobody's business but the app's. */
export function blockedLine(blocked: Blocked): string | null {
  if (blocked === 'heavy_day') return HEAVY_LINE
  return blocked === 'resting' ? RESTING_LINE : null
}

const REFUSED: Record<string, string> = {
  heavy_day: HEAVY_LINE,
  daily_cap: 'That is enough photo naming for today. You can still add meals by name.',
  month_cap: RESTING_LINE,
  resting: RESTING_LINE,
}

export const FAILED_LINE = 'That did not work. You can add this meal by name instead.'

/** The naming service's own refusals, by their codes. */
export const refusalLine = (code: string): string => (Object.hasOwn(REFUSED, code) && REFUSED[code]) || FAILED_LINE
