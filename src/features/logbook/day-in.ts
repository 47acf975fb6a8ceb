import { isoDay, shiftDay, WEEKDAYS, weekdayOf } from '@/core/days'

/** "kal" is yesterday and tomorrow, "parson" two days ago and in two days: only the person knows. */
export type DayAsk = 'kal' | 'parson'

export type NamedDay = {
  date: string
  /** The text without the words that named the day, so that they count as nothing else. */
  rest: string
  /** The text names a day. */
  said: boolean
  ask?: DayAsk
}

const AGO: [word: RegExp, days: number, ask?: DayAsk][] = [
  [/(?<!\w)yesterday(?!\w)/, 1],
  [/(?<!\w)kal(?!\w)/, 1, 'kal'],
  [/(?<!\w)parson(?!\w)/, 2, 'parson'],
  [/(?<!\w)(?:today|aaj)(?!\w)/, 0],
]
const NAMED = WEEKDAYS.map((name) => new RegExp(`(?<!\\w)(?:(on|last)\\s+)?${name.toLowerCase()}(?!\\w)`))

/** The day that a text in small letters names, today or one that is past; else today. */
export function dateFor(text: string, now: Date): NamedDay {
  const today = isoDay(now)
  const without = (word: RegExp) => text.replace(word, ' ')
  const ago = ([word, days, ask]: (typeof AGO)[number]): NamedDay => ({
    date: shiftDay(today, -days),
    rest: without(word),
    said: true,
    ...(ask && { ask }),
  })

  const [yesterday, ...others] = AGO
  if (yesterday?.[0].test(text)) return ago(yesterday)
  const weekday = NAMED.findIndex((name) => name.test(text))
  const name = NAMED[weekday]
  if (name) {
    const back = (weekdayOf(today) - weekday + 7) % 7
    const isLast = name.exec(text)?.[1] === 'last'
    return { date: shiftDay(today, -(back === 0 && isLast ? 7 : back)), rest: without(name), said: true }
  }
  const found = others.find(([word]) => word.test(text))
  return found ? ago(found) : { date: today, rest: text, said: false }
}
