import { draftsUnder } from '@/core/data/long-words/own-draft'
import { outboxOf } from '@/core/data/outbox'
import { diaryDraftKey } from '../page-store'

/** The days with a page that is kept on this phone alone, the newest first. */
export const unsavedDays = async (userId: string): Promise<string[]> =>
  userId ? (await draftsUnder(diaryDraftKey(userId, ''))).sort().reverse() : []

let isBusy = (_userId: string, _day: string) => false
/** The editors say which pages are on their way. Who only asks for the days needn't load them. */
export const knowBusy = (ask: typeof isBusy) => {
  isBusy = ask
}

/** Those of them that nobody sends: the others say by themselves that they wait. */
export async function daysToSave(userId: string): Promise<string[]> {
  // In this order: a page that is sent loses its draft before it leaves the outbox.
  const items = await outboxOf(userId)
  const queued = new Set(items.filter(({ kind }) => kind === 'diary_page').map(({ key }) => key))
  const days = (await unsavedDays(userId)).filter((day) => !queued.has(day) && !isBusy(userId, day))
  found = { userId, days }
  return days
}

let found = { userId: '', days: [] as string[] }

/** As this phone last found them: a screen begins with these, so that nothing on it moves a moment later. */
export const knownDaysToSave = (userId: string): string[] => (found.userId === userId ? found.days : [])
