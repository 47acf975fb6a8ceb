import type { CircleToday } from '@/features/circles/circle-today'

/** How many have done it. Whoever has left may be among them, so there are never fewer members than that. */
export const countWords = (done: number, members: number): string =>
  members > 0 ? `${done} of ${Math.max(members, done)} today` : `${done} done today`

/** The day in one line. */
export function foldedLine({ habit, done, answered }: CircleToday, members: number, promptLabel: string): string {
  if (!habit) return answered ? `${promptLabel} answered` : `${promptLabel} is waiting for you`
  return `${habit.name} · ${countWords(done.length, members)}${answered ? '' : ' · question waiting'}`
}
