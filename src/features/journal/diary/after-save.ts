import { backend } from '@/core/data/backend'
import { isoDay } from '@/core/days'
import { tickAndTell } from '@/features/circles/habit-ticks'
import { MODERATED_PRIVATE_SENTENCE } from '@/features/safety/safety-words'
import { keptMoment } from '@/ui/motion/raise-moments'
import { toast } from '@/ui/motion/toast'
import { loadRun } from '../run-store'
import { NOT_SAVED, type Saved } from './page-saving'
import type { PageState } from './page-state'

/** What a saved page sets off. None of it holds up leaving the page. */
export function tellSaved(userId: string, date: string, saved: Saved) {
  const { isFirstOfToday, hasWords, keptPrivate, wasPrivate } = saved
  if (isFirstOfToday) void showKept(userId)
  if (hasWords) void tickAndTell(userId, 'writing', date)
  if (keptPrivate) void tellPrivate(date, wasPrivate)
}

/**
 * Staff may have made just this page private, and told the person so. It may have been private before the save: they did that
 * on another phone. Otherwise they are in a pause, or have shared as much as one does in a day.
 */
async function tellPrivate(date: string, wasPrivate: boolean) {
  const { data } = await backend.from('moderated_days').select('date').eq('date', date)
  const why = wasPrivate ? 'Saved. This page is private now.' : 'Saved privately: sharing is paused.'
  toast.show({ text: data?.length ? MODERATED_PRIVATE_SENTENCE : why, ms: 6000 })
}

/** The page says by itself why it stays open. Whoever has left it meanwhile wouldn't hear of it. */
export function tellUnsaved({ saving, notice, versions }: PageState, isInView: boolean) {
  if (isInView || saving) return
  if (notice || versions === 'open') toast.show({ text: notice ?? NOT_SAVED })
}

/** Shows the kept moment with the days in a row up to today. */
export async function showKept(userId: string) {
  const run = await loadRun(userId, isoDay(new Date())).catch(() => null)
  await keptMoment.show({ days: run?.days ?? 0 })
}
