import { anyTable } from '@/core/data/backend'
import { type DayItem, type DayKind, dayKinds } from '@/core/day/day-lines'
import { readDay } from '@/core/day/day-rows'
import type { DaySource } from '@/core/day/day-source'
import { daySources, inOrder } from '@/core/joins'
import { hasPath } from '@/core/paths'

export type DayItemsResult = {
  items: DayItem[]
  /** The keys of the sources that couldn't be asked. */
  failed: string[]
}

/** Lines of the same time stand in this order of their sources. */
const ORDER = [
  'habits',
  'pacts',
  'activity',
  'food',
  'health',
  'library',
  'letters',
  'writing',
  'circles',
  'saved',
  'community',
  'plans',
  'week steps',
  'teams',
  'review',
  'challenges',
  'missions',
  'thoughts',
  'routine',
  'skin',
  'money',
  'friends',
  'photos',
  'todo',
  'faith',
]

/** Whoever has something to tell of a day. */
export const sourcesOfDay = async (): Promise<DaySource[]> => inOrder(await daySources(), ORDER, ({ key }) => key)

/** Asks every source at once; one that fails takes none of the others' lines. Unsorted, and never fails as a whole. */
export async function loadDayItems(
  userId: string,
  day: string,
  leaveOut: readonly DayKind[] = [],
  sources?: readonly DaySource[],
): Promise<DayItemsResult> {
  const asked = (sources ?? (await sourcesOfDay())).filter(({ kind }) => !leaveOut.includes(kind))
  const answers = await Promise.allSettled(asked.map(readDay(userId, day, asked)))
  return {
    items: answers.flatMap((answer) => (answer.status === 'fulfilled' ? answer.value : [])),
    failed: asked.filter((_, place) => answers[place]?.status === 'rejected').map(({ key }) => key),
  }
}

/** The kinds of line that this account can't have at all, so that no setting offers to hide them. */
export async function unavailableKinds(): Promise<DayKind[]> {
  const available = await Promise.all(
    (await sourcesOfDay()).map(async ({ kind, rows, optional, page }) => {
      if (page && !hasPath(page)) return null
      const [table = ''] = Object.keys(rows)
      const { error } = optional ? await anyTable(table).select('*').limit(0) : { error: null }
      return error ? null : kind
    }),
  )
  return dayKinds().flatMap(({ kind }) => (available.includes(kind) ? [] : kind))
}
