import { shortDay } from '@/core/days'

/** "Fri 30 Jan", with the year where it isn't today's. */
export const dayNear = (day: string, today: string): string =>
  day.slice(0, 4) === today.slice(0, 4) ? shortDay(day) : `${shortDay(day)} ${day.slice(0, 4)}`
