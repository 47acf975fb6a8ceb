import type { DayItem, DayKind } from '@/core/day-lines'
import { DAY_SOURCES, type DayItemsResult, type DaySource, loadDayItems } from '../day-items'

/** A source that stays silent for so long counts as failed. */
const PATIENCE_MS = 8000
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
  sources: readonly DaySource[] = DAY_SOURCES,
): Promise<DayItemsResult> {
  const answers: DayItemsResult[] = sources.map(() => ({ items: [], failed: [] }))
  const items = () => answers.flatMap((answer) => answer.items)
  let looking = false
  const look = setTimeout(() => {
    looking = true
    tell(items())
  }, FIRST_LOOK_MS)

  await Promise.all(
    sources.map(async (source, place) => {
      answers[place] = await within(PATIENCE_MS, loadDayItems(userId, day, leaveOut, [source]), {
        items: [],
        failed: [source.key],
      })
      if (looking) tell(items())
    }),
  )
  clearTimeout(look)
  return { items: items(), failed: answers.flatMap((answer) => answer.failed) }
}

async function within<T>(ms: number, answer: Promise<T>, otherwise: T): Promise<T> {
  let timer: ReturnType<typeof setTimeout> | undefined
  const late = new Promise<T>((done) => {
    timer = setTimeout(done, ms, otherwise)
  })
  try {
    return await Promise.race([answer, late])
  } finally {
    clearTimeout(timer)
  }
}
