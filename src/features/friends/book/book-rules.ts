import { isoDay, shiftDay } from '@/core/days'
import { finder } from '@/core/find-words'
import { type FriendPage, nextBirthday } from '../friend-rules'

const byName = (a: FriendPage, b: FriendPage) => a.name.localeCompare(b.name)
const noonOf = (day: string) => new Date(`${day}T12:00:00`)

/** The book as its front page shows it: everybody by name, whom a search finds, and the birthdays of the next 30 days. */
export function bookOf(pages: readonly FriendPage[], query: string, today: string) {
  const sorted = [...pages].sort(byName)
  const everyone = sorted.filter((page) => !page.put_away_at)
  const isFound = finder(query)
  const last = shiftDay(today, 30)
  const birthdays = everyone
    .flatMap((page) => {
      const on = page.in_memory ? null : nextBirthday(page, noonOf(today))
      return on && isoDay(on) <= last ? [{ page, on }] : []
    })
    .sort((a, b) => a.on.getTime() - b.on.getTime())
  return {
    everyone,
    found: everyone.filter(({ name, nickname }) => isFound(name, nickname)),
    birthdays: birthdays.slice(0, 3),
    putAway: sorted.filter((page) => page.put_away_at),
  }
}

/** Whose birthday Today tells of: one of today, or else of tomorrow. Only pages with a reminder take part. */
export function birthdayNear(pages: readonly FriendPage[], today: string): { page: FriendPage; today: boolean } | null {
  const near = [...pages].sort(byName).flatMap((page) => {
    if (!page.birthday_remind || page.put_away_at || page.in_memory) return []
    const on = nextBirthday(page, noonOf(today))
    const day = on && isoDay(on)
    return day === today || day === shiftDay(today, 1) ? [{ page, today: day === today }] : []
  })
  return near.find((one) => one.today) ?? near[0] ?? null
}
