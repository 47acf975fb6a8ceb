import type { CircleToday } from '@/features/circles/circle-today'

type Members = readonly { id: string }[]

/** Who has done it. Somebody who has left since doesn't count; while nobody knows the members, all do. */
export const doneAmong = (members: Members, { done }: Pick<CircleToday, 'done'>): string[] =>
  members.length === 0 ? done : done.filter((id) => members.some((member) => member.id === id))

export const countWords = (done: number, members: number): string =>
  members > 0 ? `${done} of ${members} today` : `${done} done today`

/** The day in one line. */
export function foldedLine(day: CircleToday, members: Members, promptLabel: string): string {
  const { habit, answered } = day
  if (!habit) return answered ? `${promptLabel} answered` : `${promptLabel} is waiting for you`
  const done = doneAmong(members, day).length
  return `${habit.name} · ${countWords(done, members.length)}${answered ? '' : ' · question waiting'}`
}
