import { isSame } from './same'
import { isVersionOf } from './unanswered'

/**
 * What was entered in a line and isn't stored yet. The field shows it until then: who types on meanwhile writes the next entry
 * behind it.
 */
export type Entered<T> = {
  /** Its own words, as they are sent. */
  words: T
  /** What still stands there of all that the field held at its press. Whoever has deleted that may begin with the same letters. */
  shown: Partial<T>
}

type Words = Record<string, unknown>

const fieldsOf = <T extends object>(words: Partial<T>) => Object.entries(words) as [keyof T, unknown][]

/** What was typed behind these words of a field. */
const added = (is: unknown, was: unknown): string =>
  typeof is === 'string' && typeof was === 'string' && was !== '' && is.startsWith(was) ? is.slice(was.length) : ''

/** It is as it was, or words were added at its end: what is chosen by then is for those. */
const goesOn = <T extends object>(line: Partial<T>, value: T) =>
  isSame(line, value) || fieldsOf(line).some(([field, was]) => added(value[field], was) !== '')

/** What of these words still begins its field, or is chosen as it was. */
const stillAhead = <T extends object>(words: Partial<T>, value: T) =>
  Object.fromEntries(
    fieldsOf(words).filter(([field, was]) => {
      const is = value[field]
      return typeof was === 'string' && typeof is === 'string' ? is.startsWith(was) : isSame(was, is)
    }),
  ) as Partial<T>

/** What was chosen beside the words ahead isn't part of those behind them. */
const typedBehind = <Part extends object>(value: Part, ahead: Partial<Part>, first: Part): Part => ({
  ...value,
  ...Object.fromEntries(
    fieldsOf(ahead).map(([field, words]) => {
      const rest = typeof words === 'string' && String(value[field]).slice(words.length).trimStart()
      return [field, rest || first[field]]
    }),
  ),
})

/** What happens to the entries of a line that begins as `first`. Their first one is on its way, or couldn't be saved. */
export function linesFrom<T extends object>(first: T) {
  /** What is chosen beside the words is no empty text at first. */
  const isText = (field: keyof T) => first[field] === ''
  const hasText = (words: Partial<T>) =>
    fieldsOf(words).some(([field, text]) => isText(field) && `${text}`.trim() !== '')

  /**
   * Those that were put right behind others wait for another press. Whoever has emptied the field for the next entry takes none
   * of them back.
   */
  const standing = (entered: Entered<T>[], value: T) =>
    entered.filter(
      ({ shown }, at) => goesOn(shown, value) || !entered.slice(0, at).some((before) => hasText(before.shown)),
    )
  /** What was typed behind them. */
  const behind = (lines: Entered<T>[], value: T) => typedBehind(value, lines.at(-1)?.shown ?? {}, first)

  return {
    /** Whether all that was typed there still begins it. */
    isAhead: (line: Partial<T>, value: T) => hasText(stillAhead(line, value)),

    /** What still stands behind words that are put right is one entry with those. */
    changed(entered: Entered<T>[], value: T, before: T): Entered<T>[] {
      const isBehind = ({ words, shown }: Entered<T>) =>
        hasText(shown) &&
        !hasText(stillAhead(shown, value)) &&
        fieldsOf(words).every(([field, text]) => {
          const from = `${shown[field]}`.length - `${text}`.length
          return !isText(field) || `${value[field]}`.endsWith(`${before[field]}`.slice(from))
        })
      return entered
        .filter((line, at) => at === 0 || !isBehind(line))
        .map(({ words, shown }) => ({ words, shown: stillAhead(shown, value) }))
    },

    press(entered: Entered<T>[], value: T): Entered<T>[] {
      const lines = standing(entered, value)
      const words = behind(lines, value)
      return lines.length > 0 && !hasText(words) ? lines : [...lines, { words, shown: value }]
    },

    /** Once the first is stored. */
    next(entered: Entered<T>[], value: T) {
      const [stored, ...more] = standing(entered, value)
      const rest = (line: Partial<T>) => typedBehind(line, stored?.shown ?? {}, first)
      return { value: rest(value) as T, entered: more.map(({ words, shown }) => ({ words, shown: rest(shown) })) }
    },

    /**
     * Where nothing more is stored. All are in the field then, with a space between, so that nobody reads two entries as one. A
     * single one is corrected by whatever stands there at the next press.
     */
    back(entered: Entered<T>[], value: T): { value: T; entered: Entered<T>[] } {
      const lines = standing(entered, value)
      const now = behind(lines, value)
      const [only, ...more] = lines
      const isGone = only && more.length === 0 && !hasText(only.shown)
      const isPutRight = isGone && isVersionOf(now as Words, only.words as Words)
      const all = [...(isPutRight ? [] : lines.map(({ words }) => words)), now].filter(hasText)
      const upTo = (at: number, line: T): T => {
        const put = (field: keyof T) => all.slice(0, at + 1).map((words) => words[field])
        const texts = fieldsOf(line).filter(([field]) => isText(field))
        return { ...line, ...Object.fromEntries(texts.map(([field]) => [field, put(field).join(' ')])) }
      }
      const whole = upTo(all.length, value)
      const isOpen = all.length === 1 || hasText(now)
      const closed = isOpen ? all.slice(0, -1) : all
      return {
        value: whole,
        entered: closed.map((words, at) => ({ words, shown: stillAhead(upTo(at, words), whole) })),
      }
    },
  }
}
