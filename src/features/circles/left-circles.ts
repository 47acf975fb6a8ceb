import { forgetCopiesBut, forgetCopiesOf } from '@/core/data/copies'
import type { DayRows } from '@/core/day/day-source'

/** The circles that somebody has left, as they were called then: their days go on telling with whom something was. */
export const LEFT_CIRCLES = { columns: 'circle_id, name' } satisfies DayRows

export type LeftCircles = { circle_id: string; name: string | null }[]

export const leftCircle = (left: LeftCircles, id: string | null | undefined): string | undefined =>
  left.find(({ circle_id }) => circle_id === id)?.name ?? undefined

/** Once one isn't in a circle any more, the phone keeps neither its page nor its challenges. */
export async function forgetLeft(uid: string, mine: readonly string[]) {
  if (await forgetCopiesBut(uid, 'circle', mine)) await forgetCopiesOf(uid, 'challenge:')
}
