import type { DayRows } from '@/core/day/day-source'

/** The circles that somebody has left, as they were called then: their days go on telling with whom something was. */
export const LEFT_CIRCLES = { columns: 'circle_id, name' } satisfies DayRows

export type LeftCircles = { circle_id: string; name: string | null }[]

export const leftCircle = (left: LeftCircles, id: string | null | undefined): string | undefined =>
  left.find(({ circle_id }) => circle_id === id)?.name ?? undefined
