import { anyTable } from '@/core/data/backend'
import { hasAnswered } from '@/core/data/changed'
import { store } from '@/platform/store'
import { readPins } from './sidebar-rules'

const PINS_KEY = 'wendlow.sidebar.pinned'
const readyKey = (table: string) => `wendlow.sidebar.ready.${table}`

export const loadPins = async (): Promise<string[]> => readPins(await store.get(PINS_KEY).catch(() => null))

export const savePins = (pins: string[]) => void store.set(PINS_KEY, JSON.stringify(pins)).catch(() => {})

/** Whether a table can be read. Once it could, this phone never asks again. */
export async function tableReady(table: string): Promise<boolean> {
  const mark = await store.get(readyKey(table)).catch(() => null)
  if (mark === '1') return true
  const isThere = hasAnswered(table) || !(await anyTable(table).select('*').limit(0)).error
  if (isThere) store.set(readyKey(table), '1').catch(() => {})
  return isThere
}
