import { dayNear, shiftDay, shiftDayByMonths } from '@/core/days'
import { onlyDigits } from '@/core/numbers'
import { formatMoney } from '../amounts'
import { ordinal } from '../repeat-rules'
import type { Write } from '../totals'

/** A rotating savings committee: everybody puts in the same each turn, and one of them takes the pot. */
export type Committee = {
  id: string
  name: string
  contributionMinor: number
  currency: string
  /** As many as there are turns. */
  members: number
  every: 'week' | 'month'
  /** The day of the first turn. */
  startsOn: string
  /** In which turn the person takes the pot, if they know. */
  myTurn: number | null
  /** The turns that they have paid, in order. */
  paid: number[]
}

type Schedule = Pick<Committee, 'startsOn' | 'every'>

/** Each turn counts from the start: what began on a 31st is back on it in every month that has one. */
export const turnDate = ({ startsOn, every }: Schedule, turn: number): string =>
  every === 'week' ? shiftDay(startsOn, 7 * (turn - 1)) : shiftDayByMonths(startsOn, turn - 1)

/** 0 before the start. After the last turn it stays the last. */
export function currentTurn(committee: Schedule & Pick<Committee, 'members'>, today: string): number {
  if (today < committee.startsOn) return 0
  let turn = 1
  while (turn < committee.members && turnDate(committee, turn + 1) <= today) turn += 1
  return turn
}

/** What one of them takes, with their own part. */
export const potMinor = ({ contributionMinor, members }: Pick<Committee, 'contributionMinor' | 'members'>): number =>
  contributionMinor * members

/** "Your turn: 3rd, Fri 30 Jan 2026 · Rs 30,000". */
export function yourTurnLine(
  committee: Schedule & Pick<Committee, 'members' | 'contributionMinor' | 'currency'>,
  turn: number,
  today: string,
  write: Write = formatMoney,
): string {
  const pot = committee.contributionMinor > 0 ? ` · ${write(potMinor(committee), committee.currency)}` : ''
  return `Your turn: ${ordinal(turn)}, ${dayNear(turnDate(committee, turn), today)}${pot}`
}

/** A number of members as it is typed, in the digits of any script. */
export const membersText = (typed: string): string => onlyDigits(typed).slice(0, 2)

/** Null for what is no committee. */
export const memberCount = (text: string): number | null => {
  const count = Number(text)
  return count >= 2 && count <= 60 ? count : null
}
