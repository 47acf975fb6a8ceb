import { dateNear, dateWords } from '@/core/date-words'
import { dayWord, shiftDay } from '@/core/days'

/** Where a number comes from, as the health pages say it. */
const SOURCE_WORDS: Record<string, string> = {
  health_connect: 'Health Connect',
  manual: 'entered by you',
  diary: 'from your diary',
  wendlow: 'measured by Wendlow',
  log: 'your sleep log',
}

/** Empty for a source that needs no word. */
export const sourceWord = (source: string | null | undefined): string => SOURCE_WORDS[source ?? ''] ?? ''

/** "Today", "Yesterday", "Mon, 3 Mar". */
export const dayName = (day: string, today: string): string =>
  dayWord(day, today, (other) => dateNear(other, today, 'shortDay'))

/** What there is to say, on one line. */
export const joinWords = (...parts: (string | null | undefined | false)[]): string => parts.filter(Boolean).join(' · ')

/** A night by the day on which it ended. */
export function nightName(date: string, today: string): string {
  if (date === today) return 'Last night'
  return date === shiftDay(today, -1) ? 'The night before' : dateWords(date, 'shortDay')
}
