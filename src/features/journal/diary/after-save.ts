import { backend } from '@/core/data/backend'
import { isoDay, shiftDay } from '@/core/days'
import { tickAndTell } from '@/features/circles/habit-ticks'
import { MODERATED_PRIVATE_SENTENCE } from '@/features/safety/safety-words'
import { keptMoment } from '@/ui/motion/raise-moments'
import { toast } from '@/ui/motion/toast'
import { NOT_SAVED, type Saved } from './page-saving'
import type { PageState } from './page-state'

const MOST_DAYS = 400

/** What a saved page sets off. None of it holds up leaving the page. */
export function tellSaved(userId: string, date: string, { isFirstOfToday, hasWords, keptPrivate }: Saved) {
  if (isFirstOfToday) void showKept(userId)
  if (hasWords) void tickAndTell(userId, 'writing', date)
  if (keptPrivate) void tellPrivate(date)
}

/** Staff may have made just this page private. Otherwise the person is in a pause, or has shared as much as one does in a day. */
async function tellPrivate(date: string) {
  const { data } = await backend.from('moderated_days').select('date').eq('date', date)
  toast.show({ text: data?.length ? MODERATED_PRIVATE_SENTENCE : 'Saved privately: sharing is paused.', ms: 6000 })
}

/** The page says by itself why it stays open. Whoever has left it meanwhile wouldn't hear of it. */
export function tellUnsaved({ saving, notice, versions }: PageState, isInView: boolean) {
  if (isInView || saving) return
  if (notice || versions === 'open') toast.show({ text: notice ?? NOT_SAVED })
}

/** Shows the kept moment with the days in a row up to today. */
export async function showKept(userId: string) {
  const { data } = await backend
    .from('journal_entries')
    .select('date')
    .eq('user_id', userId)
    .order('date', { ascending: false })
    .limit(MOST_DAYS)
  const dates = new Set((data ?? []).map((row) => row.date))
  let days = 0
  for (let day = isoDay(new Date()); dates.has(day); day = shiftDay(day, -1)) days += 1
  await keptMoment.show({ days })
}
