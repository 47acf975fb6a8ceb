import { backend } from '@/core/data/backend'
import { isMissing } from '@/core/data/missing'
import type { Echo } from '@/core/joins'

const MOST = 40

type Finishes = {
  library_items: { id: string; title: string; finished_on: string }[]
  library_events: { item_id: string; local_date: string; library_items: { title: string } }[]
}

/** What was finished on these days, for Today: as its story tells, or the date that it was given by hand. */
export async function finishesOf(uid: string, days: string[]): Promise<Echo[]> {
  const { data, error } = await backend
    .from('users')
    .select('id, library_items(id, title, finished_on), library_events(item_id, local_date, library_items(title))')
    .eq('id', uid)
    .in('library_items.finished_on', days)
    .limit(MOST, { referencedTable: 'library_items' })
    .eq('library_events.to_status', 'done')
    .in('library_events.local_date', days)
    .limit(MOST, { referencedTable: 'library_events' })
    .maybeSingle()
    .overrideTypes<Finishes, { merge: false }>()
  if (error && !isMissing(error)) throw new Error(error.message)
  const echo = (id: string, date: string, title: string): Echo => ({
    kind: 'library',
    id: `${id}:${date}`,
    date,
    emoji: '🏁',
    text: `You finished ${title}`,
    href: `/library/${id}`,
  })
  return [
    ...(data?.library_events ?? []).map((event) => echo(event.item_id, event.local_date, event.library_items.title)),
    ...(data?.library_items ?? []).map(({ id, finished_on, title }) => echo(id, finished_on, title)),
  ]
}
