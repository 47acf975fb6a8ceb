import { ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { deleteOne } from '@/core/data/writes'

const NOT_MARKED = 'Could not save that. Check your connection and try again.'
const NOT_UNMARKED = 'Could not undo that. Check your connection and try again.'

/** The days of rest from a day on; null when they can't be read. */
export async function loadRestDays(uid: string, from: string): Promise<string[] | null> {
  const days = await ask(backend.from('step_rest_days').select('on_date').eq('user_id', uid).gte('on_date', from))
  return days.state === 'ready' ? days.value.map(({ on_date }) => on_date) : null
}

/** Answers null when the day is one of rest, else the sentence to show. */
export async function markRestDay(uid: string, day: string): Promise<string | null> {
  const rest = { user_id: uid, on_date: day }
  const marked = await ask(
    backend.from('step_rest_days').upsert(rest, { onConflict: 'user_id,on_date', ignoreDuplicates: true }),
  )
  if (marked.state === 'ready') return null
  if (marked.state === 'failed' && marked.why !== 'offline') console.info('[step-rest] mark failed', marked.message)
  return NOT_MARKED
}

export async function unmarkRestDay(uid: string, day: string): Promise<string | null> {
  const gone = await deleteOne('step_rest_days', { user_id: uid, on_date: day })
  return gone.state === 'ready' && gone.value ? null : NOT_UNMARKED
}
