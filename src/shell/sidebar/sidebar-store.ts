import { anyTable } from '@/core/backend'
import { isMissingSchema } from '@/core/missing-circles'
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
  const { error } = await anyTable(table).select('*').limit(0)
  if (!error) store.set(readyKey(table), '1').catch(() => {})
  return !error
}

export type Profile = {
  display_name: string | null
  username: string | null
  avatar_url: string | null
  avatar_mark?: string | null
  streak_days: number | null
}

const PROFILE = 'display_name, username, avatar_url, streak_days'

export async function loadProfile(userId: string): Promise<Profile | null> {
  const read = (columns: string) => anyTable('users').select(columns).eq('id', userId).maybeSingle()
  const newest = await read(`${PROFILE}, avatar_mark`)
  return (isMissingSchema(newest.error) ? await read(PROFILE) : newest).data
}
