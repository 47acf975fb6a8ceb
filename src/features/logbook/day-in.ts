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

type Ago = [word: RegExp, days: number, ask?: DayAsk]
/** They come before a weekday's name. */
const EARLIER: Ago[] = [
  [/(?<!\w)(?:the )?day before yesterday(?!\w)/, 2],
  [/(?<!\w)(?:yesterday|last night)(?!\w)/, 1],
  [/(?<!\w)(?:a|one|1) week ago(?!\w)/, 7],
  ...['two', 'three', 'four', 'five', 'six', 'seven'].map((word, at): Ago => {
    return [new RegExp(`(?<!\\w)(?:${at + 2}|${word}) days ago(?!\\w)`), at + 2]
  }),
]
const AGO: Ago[] = [
  [/(?<!\w)kal(?!\w)/, 1, 'kal'],
  [/(?<!\w)parson(?!\w)/, 2, 'parson'],
  [/(?<!\w)(?:today|aaj)(?!\w)/, 0],
]
/** "monday", "on monday", "on mon", but neither "on sun cream" nor "next monday". */
const NAMED = WEEKDAYS.map((day) => {
  const name = day.toLowerCase()
  const short = `(?:on|last)\\s+${name.slice(0, 3)}r?s?`
  return new RegExp(`(?<!\\w|next )(?:(?:(?:on|last)\\s+)?${name}|^${short}|${short}(?=\\s*(?:$|\\d)))(?!\\w)`)
})

/** The day that a text in small letters names, today or one that is past; else today. */
export function dateFor(text: string, now: Date): NamedDay {
  const today = isoDay(now)
  const without = (word: RegExp) => text.replace(word, ' ')
  const ago = ([word, days, ask]: Ago): NamedDay => ({
    date: shiftDay(today, -days),
    rest: without(word),
    said: true,
    ...(ask && { ask }),
  })

  const earlier = EARLIER.find(([word]) => word.test(text))
  if (earlier) return ago(earlier)
  const weekday = NAMED.findIndex((name) => name.test(text))
  const name = NAMED[weekday]
  if (name) {
    const back = (weekdayOf(today) - weekday + 7) % 7
    const isLast = name.exec(text)?.[0].startsWith('last') === true
    return { date: shiftDay(today, -(back === 0 && isLast ? 7 : back)), rest: without(name), said: true }
  }
  const found = AGO.find(([word]) => word.test(text))
  return found ? ago(found) : { date: today, rest: text, said: false }
}
