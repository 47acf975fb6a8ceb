import { within } from '@/core/cut-text'
import { createdDay } from '@/core/days'
import type { SkinCheckin, SkinProduct } from './records'
import { shortDate } from './shelf-rules'
import { feelLabel } from './skin-words'

/** "Skin felt not great · dry, tight, flaky". */
export function checkinSentence(feel: number, tags: readonly string[]): string {
  const words = tags.slice(0, 3).map(within).join(', ').toLowerCase()
  return `Skin felt ${(feelLabel(feel) ?? 'Okay').toLowerCase()}${words && ` · ${words}`}`
}

type Moved = { name: string; on: string }

/** What lies between the days of two photos, the earlier one first. */
export type PairFacts = {
  from: string
  to: string
  fromLine: string | null
  toLine: string | null
  started: Moved[]
  stopped: Moved[]
}

export function pairFacts(
  dayA: string,
  dayB: string,
  checkins: readonly Pick<SkinCheckin, 'localDate' | 'feel' | 'tags'>[],
  products: readonly Pick<SkinProduct, 'name' | 'openedOn' | 'archivedAt' | 'toTry'>[],
): PairFacts {
  const [from, to] = dayA < dayB ? [dayA, dayB] : [dayB, dayA]
  const lineOf = (day: string) => {
    const checkin = checkins.find(({ localDate }) => localDate === day)
    return checkin ? checkinSentence(checkin.feel, checkin.tags) : null
  }
  // A wish that was taken off the list was never used.
  const used = products.filter(({ toTry }) => !toTry)
  const moved = (dayOf: (product: (typeof used)[number]) => string | null) =>
    used
      .flatMap((product) => {
        const on = dayOf(product)
        return on && on > from && on <= to ? [{ name: product.name, on }] : []
      })
      .sort((a, b) => (a.on === b.on ? 0 : a.on < b.on ? -1 : 1))
  return {
    from,
    to,
    fromLine: lineOf(from),
    toLine: lineOf(to),
    started: moved(({ openedOn }) => openedOn),
    stopped: moved(({ archivedAt }) => archivedAt && createdDay(archivedAt)),
  }
}

export function pairLine({ started, stopped }: Pick<PairFacts, 'started' | 'stopped'>): string {
  const listed = (moves: readonly Moved[]) =>
    moves.map(({ name, on }) => `${within(name)} on ${shortDate(on)}`).join(', ') || 'none'
  return `Started: ${listed(started)}. Stopped: ${listed(stopped)}.`
}
