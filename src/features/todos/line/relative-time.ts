import { freeWord, type LineToken } from './line-tokens'
import { AFTER_WORDS, HALF_WORDS, HOUR_WORDS, MINUTE_WORDS } from './line-words'

const TWO_DAYS = 2880

/** "in 45 min", "2 ghante baad": how many minutes from now the words from this place on mean. */
export function readMinutes(tokens: readonly LineToken[], at: number): { length: number; minutes: number } | null {
  const [first, second, third] = [0, 1, 2].map((later) => freeWord(tokens, at + later)) as [string, string, string]
  const [isIn, isAfter] = [first === 'in', AFTER_WORDS.has(third)]
  const forms = [
    { length: 3, minutes: isIn && lengthOf(second, third) },
    { length: 2, minutes: isIn && compact(second) },
    { length: 3, minutes: isAfter && lengthOf(first, second) },
    { length: 2, minutes: AFTER_WORDS.has(second) && compact(first) },
    { length: 3, minutes: isAfter && HALF_WORDS.has(first) && HOUR_WORDS.has(second) && 30 },
  ]
  for (const { length, minutes } of forms) if (minutes && minutes <= TWO_DAYS) return { length, minutes }
  return null
}

function lengthOf(amount: string, unit: string): number | false {
  if (!/^\d{1,3}$/.test(amount)) return false
  return HOUR_WORDS.has(unit) ? Number(amount) * 60 : MINUTE_WORDS.has(unit) && Number(amount)
}

/** "2h", "45min". */
function compact(word: string): number | false {
  const [, amount = '', unit = ''] = /^(\d{1,3})(h|hrs?|hours?|m|mins?|minutes?)$/.exec(word) ?? []
  return lengthOf(amount, unit)
}
