import type { LibraryItem } from './item-rules'

/** What a day tells of a thing, beside its moves and thoughts. */
export type MomentKind = 'up_next' | 'feel_tag' | 'halfway' | 'nearly_done'

export type LibraryMoment = {
  id: string
  item_id: string
  local_date: string
  kind: MomentKind
  /** The tag of a "feel_tag". */
  detail: string | null
  created_at: string
}

/** The mark that a step forward has passed: one that passes both tells of the later. */
export function progressMark(
  before: number | null,
  now: number,
  total: LibraryItem['progress_total'],
): 'halfway' | 'nearly_done' | null {
  const from = before ?? 0
  if (!total || total < 4 || now <= from || now >= total) return null
  const passes = (mark: number) => from < mark && now >= mark
  if (passes(Math.ceil((total * 9) / 10))) return 'nearly_done'
  return passes(Math.ceil(total / 2)) ? 'halfway' : null
}
