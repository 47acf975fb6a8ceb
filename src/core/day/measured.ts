import { onChanged } from '../data/changed'
import { joined } from '../joins'

/** What was just measured, by day: steps, minutes of moving, and metres walked and run. */
export type Measured = Record<string, { steps?: number | null; active_min?: number | null; distance_m?: number | null }>

const listeners = new Set<(ticked: number) => void>()

/**
 * Hears how many habits fresh numbers have ticked, whoever brought them: two screens may measure the same at once, and only one
 * of them is answered that it ticked anything.
 */
export function onMeasuredTicks(listener: (ticked: number) => void): () => void {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

/** Hears that such a tick was taken back on its habit: what a screen has said of it is over. */
export const onTickUndone = (listener: () => void): (() => void) =>
  onChanged((tables) => {
    if (tables.has('habit_rule_skips')) listener()
  })

/**
 * Hands on fresh numbers, and answers how many habits they ticked. Without numbers it says that there are some in the tables:
 * whoever has just put them there tells of the ticks as well.
 */
export async function tellMeasured(userId: string, numbers?: Measured): Promise<number> {
  const counts = await Promise.all(joined('measured').map((act) => act(userId, numbers ?? {}).catch(() => 0)))
  const ticked = counts.reduce((sum, count) => sum + count, 0)
  if (numbers && ticked > 0) for (const listener of listeners) listener(ticked)
  return ticked
}
