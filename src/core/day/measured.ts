import { joined } from '../joins'

/** What was just measured, by day: steps, minutes of moving, and metres walked and run. */
export type Measured = Record<string, { steps?: number | null; active_min?: number | null; distance_m?: number | null }>

/** Hands on fresh numbers, or says that there are some in the tables, and answers how many habits they ticked. */
export async function tellMeasured(userId: string, numbers: Measured = {}): Promise<number> {
  const counts = await Promise.all(joined('measured').map((act) => act(userId, numbers).catch(() => 0)))
  return counts.reduce((sum, count) => sum + count, 0)
}
