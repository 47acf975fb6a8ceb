import type { DayItem, DayKind } from '@/core/day/day-lines'
import type { DaySource } from '@/core/day/day-source'
import { type DayItemsResult, loadDayItems, sourcesOfDay } from '../day-items'
import { inTime } from './in-time'

/** Usually all have answered by then, and the day is drawn once. */
const FIRST_LOOK_MS = 500

/**
 * Asks every source of a day at once. Slow ones hold up no other: `tell` hears of the lines that are there after a
 * moment, and again of each later answer.
 */
export async function gatherDay(
  userId: string,
  day: string,
  leaveOut: readonly DayKind[],
  tell: (items: DayItem[]) => void,
  given?: readonly DaySource[],
): Promise<DayItemsResult> {
  const sources = given ?? (await sourcesOfDay())
  const answers: DayItemsResult[] = sources.map(() => ({ items: [], failed: [] }))
  const items = () => answers.flatMap((answer) => answer.items)
  let looking = false
  const look = setTimeout(() => {
    looking = true
    tell(items())
  }, FIRST_LOOK_MS)

  await Promise.all(
    sources.map(async (source, place) => {
      const silent = { items: [], failed: [source.key] }
      answers[place] = await inTime(loadDayItems(userId, day, leaveOut, [source])).catch(() => silent)
      if (looking) tell(items())
    }),
  )
  clearTimeout(look)
  return { items: items(), failed: answers.flatMap((answer) => answer.failed) }
}
