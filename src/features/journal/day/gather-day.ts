import { inTime } from '@/core/data/in-time'
import type { DayItem, DayKind } from '@/core/day/day-lines'
import { readDay } from '@/core/day/day-rows'
import type { DaySource } from '@/core/day/day-source'
import { type DayItemsResult, sourcesOfDay } from '../day-items'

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
  const sources = (given ?? (await sourcesOfDay())).filter(({ kind }) => !leaveOut.includes(kind))
  const answers: DayItem[][] = sources.map(() => [])
  const failed: string[] = []
  let looking = false
  const look = setTimeout(() => {
    looking = true
    tell(answers.flat())
  }, FIRST_LOOK_MS)

  const read = readDay(userId, day, sources)
  await Promise.all(
    sources.map(async (source, place) => {
      try {
        answers[place] = await inTime(read(source))
      } catch {
        failed.push(source.key)
      }
      if (looking) tell(answers.flat())
    }),
  )
  clearTimeout(look)
  return { items: answers.flat(), failed }
}
