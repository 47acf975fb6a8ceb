import { isSame } from './same'

/**
 * The entries of a line that begins as `first`. Each leaves the field at its press, and the next one is typed into an empty one.
 * Those that can't be saved are back in it then, before what stands there.
 */
export function linesFrom<T extends object>(first: T) {
  /** What is chosen beside the words is no empty text at first. */
  const isText = (field: string) => first[field as keyof T] === ''
  /** One may be null meanwhile, such as a number that follows from what else was chosen. */
  const textsOf = (line: Partial<T>) =>
    Object.entries(line).filter(([field, text]) => isText(field) && typeof text === 'string') as [keyof T, string][]
  const withTexts = (line: T, change: (text: string, field: keyof T) => string): T => ({
    ...line,
    ...Object.fromEntries(textsOf(line).map(([field, text]) => [field, change(text, field)])),
  })
  const hasText = (line: T) => textsOf(line).some(([, text]) => text.trim() !== '')
  /** With a space between, so that nobody reads two entries as one. */
  const together = (lines: T[], field: keyof T) => lines.map((line) => line[field]).join(' ')

  return {
    hasText,

    /** How the line stands where nothing more is stored, and which words in it are entries of their own. */
    back(entered: T[], now: T): { value: T; entered: T[] } {
      const last = entered.at(-1)
      if (!last) return { value: now, entered }
      const isChosen = ([field, is]: [string, unknown]) => !isText(field) && !isSame(is, first[field as keyof T])
      const beside = hasText(now) ? now : { ...last, ...Object.fromEntries(Object.entries(now).filter(isChosen)) }
      // A single one is corrected by whatever stands there at the next press.
      if (entered.length === 1 && !hasText(now)) return { value: beside, entered: [] }
      return { value: withTexts(beside, (_, field) => together([...entered, now], field)), entered }
    },

    /** What stands behind those that are back. */
    behind: (entered: T[], value: T) =>
      withTexts(value, (text, field) => text.slice(together(entered, field).length).trimStart()),

    /**
     * What is chosen beside those that are back is for all of them. Whoever puts their words right has made one entry of them, and
     * not who types on behind them or takes that back. `before` is how the line stood.
     */
    changed(entered: T[], before: T, part: Partial<T>): T[] {
      const texts = textsOf(part)
      if (texts.length === 0) return entered.map((line) => ({ ...line, ...part }))
      const isBehind = ([field, text]: [keyof T, string]) => {
        const was = `${before[field]}`
        const words = entered.map((line) => `${line[field]} `).join('')
        return text.startsWith(was) || (was.startsWith(text) && text.startsWith(words))
      }
      return texts.every(isBehind) ? entered : []
    },

    /**
     * What was typed behind `now` as these came back before it, which nobody has read yet: it goes on with the next entry. Null
     * where something else was changed.
     */
    typedOn(entered: T[], now: T, part: Partial<T>): Partial<T> | null {
      const typed = textsOf(part).map(([field, text]) => {
        const [was, back] = [`${now[field]}`, together(entered, field)]
        const more = text.startsWith(back) ? text.slice(back.length) : ''
        const isOn = was === '' ? /^[\p{L}\p{N}@]/u.test(more) : more.trimStart().startsWith(was)
        if (isOn) return [field, more.trimStart()]
        // A slow phone's field hasn't heard yet of what is back in it.
        const isLate =
          text.startsWith(was) && text.length === was.length + 1 && !text.startsWith(`${entered[0]?.[field]}`)
        return [field, isLate ? text : null]
      })
      const isAll = entered.length > 0 && typed.length > 0 && typed.every(([, text]) => text !== null)
      return isAll ? { ...part, ...Object.fromEntries(typed) } : null
    },

    /** What was typed, where a field that hasn't heard yet that it is empty tells the words that are `gone` before it. */
    without(gone: T, before: T, part: Partial<T>): Partial<T> {
      const late = textsOf(part).filter(
        ([field, text]) =>
          text.length > `${before[field]}`.length + 1 && text.startsWith(`${gone[field]}${before[field]}`),
      )
      return {
        ...part,
        ...Object.fromEntries(late.map(([field, text]) => [field, text.slice(`${gone[field]}`.length)])),
      }
    },
  }
}

/** What was typed into a form behind words that are stored. What was sent beside them isn't part of that. */
export const typedBehind = <T extends object>(value: T, sent: T, first: T): T => {
  const rest = (Object.entries(sent) as [keyof T, unknown][]).map(([field, was]) => {
    const is = value[field]
    const more =
      typeof is === 'string' && typeof was === 'string' && is.startsWith(was) && is.slice(was.length).trimStart()
    return [field, more || (more === '' || isSame(is, was) ? first[field] : is)]
  })
  return { ...value, ...Object.fromEntries(rest) }
}
