import { useState } from 'react'
import type { Answer } from '@/core/data/answer'
import { pressEach } from '@/core/data/presses'
import { useLoad } from '@/core/data/use-load'
import { useToday } from '@/core/day/use-today'
import { isoDay } from '@/core/days'
import { addWater, loadWater, removeWater } from '../water-store'

/** The last glass that was poured, until it is stored: what is read before that would take it off again. */
let pouring: Promise<unknown> = Promise.resolve()

/** Today's water. A glass shows at once, and goes again when it couldn't be saved. */
export function useWater(uid: string) {
  const today = useToday()
  const read = () => pouring.then(() => loadWater(uid, today))
  const load = useLoad(uid ? `water:${uid}:${today}` : null, read, ['water_logs'], 'water')
  const [lastId, setLastId] = useState<string | null>(null)
  // Without a network a new day begins with the last one's copy.
  const logs = load.data?.logs.filter(({ local_date }) => local_date === today) ?? []

  const without = (id: string) =>
    load.change((water) => ({ ...water, logs: water.logs.filter((glass) => glass.id !== id) }))

  /** `goOn` pours it once more, where the answer got lost and the glass shows after all. */
  function pour(ml: number, goOn: () => unknown): Promise<Answer<unknown>> {
    const write = async (id: string, at: Date) => {
      const glass = { id, ml, local_date: isoDay(at), created_at: at.toISOString() }
      load.change((water) => ({ ...water, logs: [...water.logs.filter((one) => one.id !== id), glass] }))
      const adding = addWater(uid, ml, id, at)
      pouring = adding.catch(() => {})
      const added = await adding
      if (added.state === 'ready') setLastId(added.value.id)
      else without(id)
      return added
    }
    return pressEach(`water ${uid} ${ml}`, 'water_logs', write, goOn)
  }

  async function remove(id: string): Promise<Answer<unknown>> {
    const removed = await removeWater(uid, id, today)
    if (removed.state !== 'ready') return removed
    without(id)
    if (id === lastId) setLastId(null)
    return removed
  }

  return {
    load: { ...load, data: load.data && { ...load.data, logs } },
    pour,
    remove,
    lastId: logs.some(({ id }) => id === lastId) ? lastId : null,
  }
}
