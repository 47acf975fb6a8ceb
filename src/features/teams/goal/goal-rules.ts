import { createdDay, mondayOf, shiftDay } from '@/core/days'
import type { TeamActivity } from '../activity-words'
import { countDone, type TeamTask, topLevel } from '../task-rules'
import type { TeamMember } from '../team-rules'

const WEEKS = 4

/** The Monday that begins the strip of a team's weeks. This week is its last. */
export const stripStart = (today: string): string => shiftDay(mondayOf(today), -7 * (WEEKS - 1))

export type StripDay = { day: string /** How much happened; null: it is still to come. */; count: number | null }

/**
 * The days of the strip. The log says how much happened on each; a task that was finished on a day of which it tells nothing
 * counts as one thing.
 */
export function stripDays(counts: Record<string, number>, tasks: readonly TeamTask[], today: string): StripDay[] {
  const finished = new Set(tasks.flatMap(({ completedAt }) => (completedAt ? createdDay(completedAt) : [])))
  const start = stripStart(today)
  return Array.from({ length: 7 * WEEKS }, (_, place) => {
    const day = shiftDay(start, place)
    return { day, count: day > today ? null : counts[day] || (finished.has(day) ? 1 : 0) }
  })
}

export type MemberPart = { member: TeamMember; given: number; done: number }

/** What each member was given and has done, by name. */
export const partsOf = (tasks: readonly TeamTask[], members: readonly TeamMember[]): MemberPart[] => {
  const board = topLevel(tasks)
  return byName(members).map((member) => {
    const given = board.filter(({ assignees }) => assignees.includes(member.id))
    return { member, given: given.length, done: countDone(given) }
  })
}

export const byName = (members: readonly TeamMember[]): TeamMember[] =>
  [...members].sort((a, b) => a.name.localeCompare(b.name))

/** In a bigger team the badges of all who are here would say little. */
const MOST_SHOWN = 8

/** Whoever did something today, in a team small enough to say so. */
export const presentOf = (members: readonly TeamMember[], here: readonly string[]): TeamMember[] =>
  members.length < 2 || members.length > MOST_SHOWN ? [] : byName(members.filter(({ id }) => here.includes(id)))

/** The line by which somebody came or went of whom the known members say otherwise. The newest lines come first. */
export function movedSince(lines: readonly TeamActivity[], nameOf: (id: string) => string | undefined) {
  const told = new Set<string>()
  return lines.find(({ action, userId, targetId }) => {
    const hasJoined = action === 'member_joined'
    const who = hasJoined ? userId : action === 'member_left' ? targetId : null
    if (!who || told.has(who)) return false
    told.add(who)
    return hasJoined !== !!nameOf(who)
  })?.id
}
