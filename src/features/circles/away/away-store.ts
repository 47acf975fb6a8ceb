import { ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { changed } from '@/core/data/changed'
import { type Saved, saved } from '../saved'

const NOT_SAVED = "That didn't save. Check your connection and try again."
const REFUSALS = {
  'away:range': 'Pick a day from today to a year ahead.',
  'away:note': 'Keep the note to 80 letters.',
}

/** The span in which somebody is today. */
const readOwn = (uid: string, circleId: string, today: string) =>
  ask(
    backend
      .from('circle_away')
      .select('until_date, note')
      .match({ circle_id: circleId, user_id: uid })
      .lte('from_date', today)
      .or(`until_date.is.null,until_date.gte.${today}`)
      .limit(1),
  )

/** Makes somebody away from today on, or changes the time away in which they are. Without an end they say when they're back. */
export async function setAway(
  uid: string,
  circleId: string,
  today: string,
  { until, note }: { until: string | null; note: string },
): Promise<Saved> {
  const words = note.trim()
  const args = { _circle: circleId, _until: until, _note: words || null, _today: today }
  const answer = await ask(backend.rpc('set_circle_away', args))
  if (answer.state === 'failed' && answer.why !== 'offline') return saved(answer, NOT_SAVED, REFUSALS)
  // An answer may get lost on its way. What the server holds is what counts.
  const found = await readOwn(uid, circleId, today)
  const span = found.state === 'ready' ? found.value[0] : undefined
  if (span?.until_date !== until || (span.note ?? '') !== words) return { ok: false, message: NOT_SAVED }
  changed('circle_away')
  return { ok: true }
}

/** Somebody is back. The days until yesterday stay days away. */
export async function endAway(uid: string, circleId: string, today: string): Promise<Saved> {
  await ask(backend.rpc('end_circle_away', { _circle: circleId, _today: today }))
  const found = await readOwn(uid, circleId, today)
  if (found.state !== 'ready' || found.value.length > 0) return { ok: false, message: NOT_SAVED }
  changed('circle_away')
  return { ok: true }
}
