import { shiftDay, shortDay } from '@/core/days'

export type AwayReason = 'travel' | 'ill' | 'ramadan' | 'other'

/** A stretch of days: routines rest, or follow their times for Ramadan. */
export type RoutineAway = {
  /** Made on the phone and kept until the stretch is stored. */
  id: string
  /** Null for all routines. */
  routineId: string | null
  kind: 'away' | 'ramadan'
  reason: AwayReason | null
  startsOn: string
  /** Its last day; null for no end. */
  endsOn: string | null
}

/** `label` stands on the choice, `word` begins the line about a break. */
export const AWAY_REASONS: { key: AwayReason; label: string; word: string }[] = [
  { key: 'travel', label: 'Travelling', word: 'Travelling' },
  { key: 'ill', label: 'Not well', word: 'Getting better' },
  { key: 'ramadan', label: 'Ramadan', word: 'Ramadan' },
  { key: 'other', label: 'No reason needed', word: 'Taking a break' },
]

export const awayReasons = (faithOn: boolean) => AWAY_REASONS.filter(({ key }) => faithOn || key !== 'ramadan')

export const covers = ({ startsOn, endsOn }: Pick<RoutineAway, 'startsOn' | 'endsOn'>, day: string): boolean =>
  startsOn <= day && (endsOn === null || day <= endsOn)

/** The break that this routine is on that day. */
export const awayOn = (stretches: readonly RoutineAway[], routineId: string, day: string): RoutineAway | null =>
  stretches.find((away) => away.kind === 'away' && (away.routineId ?? routineId) === routineId && covers(away, day)) ??
  null

/** The stretch of Ramadan that a day lies in. */
export const ramadanOn = (stretches: readonly RoutineAway[], day: string): RoutineAway | null =>
  stretches.find((away) => away.kind === 'ramadan' && covers(away, day)) ?? null

/** The last day of a stretch that ends today: yesterday, or none when it began today or later. */
export function backEndsOn({ startsOn }: Pick<RoutineAway, 'startsOn'>, today: string): string | null {
  const yesterday = shiftDay(today, -1)
  return yesterday >= startsOn ? yesterday : null
}

/** "Getting better, until Tue 10 Mar". */
export function awayLine({ reason, endsOn }: Pick<RoutineAway, 'reason' | 'endsOn'>): string {
  const word = AWAY_REASONS.find(({ key }) => key === reason)?.word ?? 'Taking a break'
  return endsOn ? `${word}, until ${shortDay(endsOn)}` : `${word}, no end date set`
}
