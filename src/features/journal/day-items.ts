import { anyTable } from '@/core/data/backend'
import { DAY_KINDS, type DayItem, type DayKind } from '@/core/day/day-lines'
import * as food from '@/features/food/day-source'
import * as friends from '@/features/friends/day-source'
import * as habits from '@/features/habits/day-source'
import * as health from '@/features/health/day-source'
import * as workouts from '@/features/workouts/day-source'
import * as photos from './photos/day-source'

export { DAY_KIND_LABEL, DAY_KINDS, PRIVATE_KINDS, shareableItems } from '@/core/day/day-lines'

/**
 * What a feature has to tell of a person's local day ("YYYY-MM-DD"), in the feature's own order. A table that the server
 * doesn't have gives no lines; any other failure is thrown.
 */
export type DayLoader = (userId: string, day: string) => Promise<DayItem[]>

export type DaySource = { key: string; kind: DayKind; load: DayLoader }

export type DayItemsResult = {
  items: DayItem[]
  /** The keys of the sources that couldn't be asked. */
  failed: string[]
}

/**
 * One line a source; its code runs when a day is first asked for. Lines of the same time stand in the order of this list:
 * habits, pacts, activity, food, health, library, letters, writing, circles, community, plans, growth, missions, thoughts,
 * routine, money, friends, photos, todo, faith.
 */
export const DAY_SOURCES: DaySource[] = [
  { key: 'habits', kind: 'habit', load: (...day) => habits.loadDay(...day) },
  { key: 'activity', kind: 'activity', load: (...day) => workouts.loadDay(...day) },
  { key: 'food', kind: 'meal', load: (...day) => food.loadDay(...day) },
  { key: 'health', kind: 'health', load: (...day) => health.loadDay(...day) },
  { key: 'friends', kind: 'friend', load: (...day) => friends.loadDay(...day) },
  { key: 'photos', kind: 'photo', load: (...day) => photos.loadDay(...day) },
]

/** Asks every source at once; one that fails takes none of the others' lines. Unsorted, and never fails as a whole. */
export async function loadDayItems(
  userId: string,
  day: string,
  leaveOut: readonly DayKind[] = [],
  sources: readonly DaySource[] = DAY_SOURCES,
): Promise<DayItemsResult> {
  const asked = sources.filter(({ kind }) => !leaveOut.includes(kind))
  const answers = await Promise.allSettled(asked.map(async ({ load }) => load(userId, day)))
  return {
    items: answers.flatMap((answer) => (answer.status === 'fulfilled' ? answer.value : [])),
    failed: asked.filter((_, place) => answers[place]?.status === 'rejected').map(({ key }) => key),
  }
}

const PROBES: [kind: DayKind, table: string, owner: string][] = [
  ['money', 'money_entries', 'user_id'],
  ['friend', 'friend_pages', 'owner_id'],
  ['photo', 'day_photos', 'user_id'],
  ['todo', 'todos', 'user_id'],
]

/** The kinds of line that this account can't have at all, so that no setting offers to hide them. */
export async function unavailableKinds(userId: string): Promise<DayKind[]> {
  const unsourced = DAY_KINDS.filter((kind) => !DAY_SOURCES.some((source) => source.kind === kind))
  const probed = await Promise.all(
    PROBES.map(async ([kind, table, owner]) => {
      const { error } = await anyTable(table).select('id').eq(owner, userId).limit(1)
      return error ? [kind] : []
    }),
  )
  // The days of faith are switched off in this build.
  return [...new Set([...unsourced, ...probed.flat(), 'faith' as const])]
}
