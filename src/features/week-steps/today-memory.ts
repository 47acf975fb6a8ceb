import { store } from '@/platform/store'
import { freshMemory, type TodayMemory } from './today-rules'

const keyOf = (uid: string) => `wendlow:todays-step:${uid}`

/** What was done with today's step on a day; that of another day is forgotten. Never fails. */
export async function readTodayMemory(uid: string, day: string): Promise<TodayMemory> {
  try {
    const stored: TodayMemory | null = JSON.parse((await store.get(keyOf(uid))) || 'null')
    return stored?.date === day && Array.isArray(stored.skipped) ? stored : freshMemory(day)
  } catch {
    return freshMemory(day)
  }
}

export const writeTodayMemory = (uid: string, memory: TodayMemory): Promise<void> =>
  store.set(keyOf(uid), JSON.stringify(memory)).catch(() => {})
