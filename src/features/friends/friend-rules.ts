// The pages of the Friends book: what may be typed, birthdays and the lines about them.

export type BirthdayRemind = 'day_of' | 'day_before' | 'week_before'

export type FriendPage = {
  id: string
  name: string
  nickname: string | null
  how_met: string | null
  met_on: string | null
  met_on_precision: string | null
  birthday_month: number | null
  birthday_day: number | null
  birthday_year: number | null
  phone: string | null
  linked_user_id: string | null
  birthday_remind: BirthdayRemind | null
  in_memory: boolean
  put_away_at: string | null
  created_at: string
}

/** The edit form, exactly as typed. */
export type FriendInput = Record<
  'name' | 'nickname' | 'how_met' | 'met_year' | 'birthday_day' | 'birthday_month' | 'birthday_year' | 'phone',
  string
>

export const EMPTY_INPUT: FriendInput = {
  name: '',
  nickname: '',
  how_met: '',
  met_year: '',
  birthday_day: '',
  birthday_month: '',
  birthday_year: '',
  phone: '',
}

const typed = (value: string | number | null) => (value === null ? '' : String(value))

export const toInput = (page: FriendPage): FriendInput => ({
  name: page.name,
  nickname: typed(page.nickname),
  how_met: typed(page.how_met),
  met_year: typed(page.met_on).slice(0, 4),
  birthday_day: typed(page.birthday_day),
  birthday_month: typed(page.birthday_month),
  birthday_year: typed(page.birthday_year),
  phone: typed(page.phone),
})

const text = (value: string) => value.trim() || null
const number = (value: string) => (value.trim() ? Number(value) : null)

/** Fields of the form as the page's columns: all of them, or those that were changed. */
export function columnsOf({ met_year, ...input }: Partial<FriendInput>) {
  const metYear = number(met_year ?? '')
  return {
    ...(input.name !== undefined && { name: input.name.trim() }),
    ...(input.nickname !== undefined && { nickname: text(input.nickname) }),
    ...(input.how_met !== undefined && { how_met: text(input.how_met) }),
    ...(met_year !== undefined && {
      met_on: metYear ? `${metYear}-01-01` : null,
      met_on_precision: metYear ? 'year' : null,
    }),
    ...(input.birthday_day !== undefined && { birthday_day: number(input.birthday_day) }),
    ...(input.birthday_month !== undefined && { birthday_month: number(input.birthday_month) }),
    ...(input.birthday_year !== undefined && { birthday_year: number(input.birthday_year) }),
    ...(input.phone !== undefined && { phone: text(input.phone) }),
  }
}

export const toColumns = (input: FriendInput) => ({ ...columnsOf(input), name: input.name.trim() })

const MONTHS: [name: string, days: number][] = [
  ['January', 31],
  ['February', 29],
  ['March', 31],
  ['April', 30],
  ['May', 31],
  ['June', 30],
  ['July', 31],
  ['August', 31],
  ['September', 30],
  ['October', 31],
  ['November', 30],
  ['December', 31],
]

/** The first thing that is wrong with the form, or null. */
export function inputProblem(input: FriendInput, now = new Date()): string | null {
  const thisYear = now.getFullYear()
  const within = (value: number, low: number, high: number) => Number.isInteger(value) && value >= low && value <= high
  const isYear = (value: string) => !value.trim() || within(Number(value), 1900, thisYear)

  if (!input.name.trim()) return 'Add a name.'
  if (input.name.trim().length > 80) return 'That name is longer than 80 letters.'
  if (!isYear(input.met_year)) return `The year you met needs to be between 1900 and ${thisYear}.`
  if (input.birthday_day.trim() || input.birthday_month.trim()) {
    const [day, month] = [Number(input.birthday_day), Number(input.birthday_month)]
    if (!within(month, 1, 12)) return 'The birthday month needs to be from 1 to 12.'
    if (!within(day, 1, MONTHS[month - 1]?.[1] ?? 31)) return 'That birthday is not a day in that month.'
  }
  if (!isYear(input.birthday_year)) return `The birthday year needs to be between 1900 and ${thisYear}.`
  return input.phone.trim().length > 32 ? 'That phone number is too long.' : null
}

type Birthday = Pick<FriendPage, 'birthday_day' | 'birthday_month'>

/** The day on which the next birthday is kept, today included. 29 February moves to the 28th where there is none. */
export function nextBirthday({ birthday_day: day, birthday_month: month }: Birthday, now = new Date()): Date | null {
  if (!day || !month) return null
  const today = new Date(now.getFullYear(), now.getMonth(), now.getDate())
  const inYear = (year: number) => {
    const date = new Date(year, month - 1, day)
    return date.getMonth() === month - 1 ? date : new Date(year, month, 0)
  }
  const thisYear = inYear(today.getFullYear())
  return thisYear >= today ? thisYear : inYear(today.getFullYear() + 1)
}

/** "14 November". */
export function birthdayText({ birthday_day: day, birthday_month: month }: Birthday): string | null {
  return day && month ? `${day} ${MONTHS[month - 1]?.[0]}` : null
}

export function knownFor({ met_on }: Pick<FriendPage, 'met_on'>, now = new Date()): string | null {
  const years = met_on ? now.getFullYear() - Number(met_on.slice(0, 4)) : 0
  if (years < 1) return null
  return years === 1 ? 'Known each other about a year' : `Known each other about ${years} years`
}

export function birthdayReminderText(name: string, remind: BirthdayRemind): { title: string; body: string } {
  const titles = {
    day_of: `It's ${name}'s birthday`,
    day_before: `${name}'s birthday is tomorrow`,
    week_before: `${name}'s birthday is in a week`,
  }
  return { title: titles[remind], body: "People like hearing from you more than you'd guess." }
}
