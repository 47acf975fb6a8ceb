import { useState } from 'react'
import { useLoad } from '@/core/data/use-load'
import { useToday } from '@/core/day/use-today'
import { uuidv4 } from '@/core/ids'
import { addWater, loadWater, removeWater } from '../water-store'

/** Today's water. A glass shows at once, and goes again when it couldn't be saved. */
export function useWater(uid: string) {
  const today = useToday()
  const load = useLoad(uid ? `water:${uid}:${today}` : null, () => loadWater(uid, today), ['water_logs'])
  const [lastId, setLastId] = useState<string | null>(null)
  /** It may have arrived all the same: the next glass of its size is sent as this one, and so counts once. */
  const [unsure, setUnsure] = useState<{ id: string; ml: number; day: string } | null>(null)
  const logs = load.data?.logs ?? []

  const without = (id: string) =>
    load.change((water) => ({ ...water, logs: water.logs.filter((glass) => glass.id !== id) }))

  async function pour(ml: number): Promise<string | null> {
    const isAgain = unsure?.ml === ml && unsure.day === today && !logs.some(({ id }) => id === unsure.id)
    const glass = { id: isAgain ? unsure.id : uuidv4(), ml, created_at: new Date().toISOString() }
    load.change((water) => ({ ...water, logs: [...water.logs, glass] }))
    const { error } = await addWater(uid, ml, new Date(glass.created_at), glass.id)
    setUnsure(error === null ? null : { ...glass, day: today })
    if (error === null) setLastId(glass.id)
    else without(glass.id)
    return error
  }

  async function remove(id: string): Promise<string | null> {
    const problem = await removeWater(id)
    if (problem !== null) return problem
    without(id)
    if (id === lastId) setLastId(null)
    return null
  }

  return { load, pour, remove, lastId: logs.some(({ id }) => id === lastId) ? lastId : null }
}
