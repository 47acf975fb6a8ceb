import { dateWords } from '@/core/date-words'
import { shiftDay } from '@/core/days'
import type { AwaySpan } from '../page/circle-store'

const covers = ({ from, until }: AwaySpan, day: string): boolean => from <= day && (until === null || until >= day)

/** The time away in which a member is on a day. */
export const currentAway = (spans: readonly AwaySpan[], userId: string, day: string): AwaySpan | null =>
  spans.find((span) => span.userId === userId && covers(span, day)) ?? null

/** Who is away on a day. */
export const awayToday = (spans: readonly AwaySpan[], day: string): Set<string> =>
  new Set(spans.filter((span) => covers(span, day)).map(({ userId }) => userId))

/** "today", "tomorrow", a weekday within the week, else a date. */
export function untilWords(end: string, today: string): string {
  if (end <= today) return 'today'
  if (end === shiftDay(today, 1)) return 'tomorrow'
  return dateWords(end, end <= shiftDay(today, 6) ? 'weekday' : 'date')
}

export function awayWords({ until }: Pick<AwaySpan, 'until'>, today: string): string {
  if (until === null) return 'Away for now'
  const end = untilWords(until, today)
  return end === 'today' ? 'Away today' : `Away until ${end}`
}
