import { dateNear } from '@/core/date-words'
import { dayWord } from '@/core/days'

/** Where a number comes from, as the health pages say it. */
const SOURCE_WORDS: Record<string, string> = {
  health_connect: 'Health Connect',
  manual: 'entered by you',
  diary: 'from your diary',
  wendlow: 'measured by Wendlow',
}

/** Empty for a source that needs no word. */
export const sourceWord = (source: string | null | undefined): string => SOURCE_WORDS[source ?? ''] ?? ''

/** "Today", "Yesterday", "Mon, 3 Mar". */
export const dayName = (day: string, today: string): string =>
  dayWord(day, today, (other) => dateNear(other, today, 'shortDay'))

/** What there is to say, on one line. */
export const joinWords = (...parts: (string | null | undefined | false)[]): string => parts.filter(Boolean).join(' · ')
