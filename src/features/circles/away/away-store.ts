import { type Answer, ask, failed } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { changed } from '@/core/data/changed'
import { surely } from '@/core/data/last-press'
import { noticing } from '../saved'

export const AWAY_WORDS = {
  otherwise: "That didn't save. Check your connection and try again.",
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

export type AwayWords = { note: string }

/**
 * Makes somebody away from today on, or changes the time away in which they are. Without an end they say when they're back.
 * A note stays that another phone has written since, unless the person has `seen` it.
 */
export const setAway = (
  uid: string,
  circleId: string,
  today: string,
  words: { until: string | null; note: string },
  seen: readonly Partial<AwayWords>[],
): Promise<Answer<unknown>> => surely(`away ${circleId}`, () => goAway(uid, circleId, today, words, seen))

async function goAway(
  uid: string,
  circleId: string,
  today: string,
  { until, note }: { until: string | null; note: string },
  seen: readonly Partial<AwayWords>[],
): Promise<Answer<unknown>> {
  const words = note.trim()
  const before = await readOwn(uid, circleId, today)
  if (before.state !== 'ready') return before
  const stands = before.value[0]?.note ?? ''
  if (stands && stands !== words && !seen.some((one) => one.note?.trim() === stands)) {
    changed('circle_away')
    return failed('newer')
  }
  const args = { _circle: circleId, _until: until, _note: words || null, _today: today }
  const answer = await ask(backend.rpc('set_circle_away', args))
  if (answer.state === 'missing' || (answer.state === 'failed' && answer.why !== 'offline')) return noticing(answer)
  // An answer may get lost on its way. What the server holds is what counts.
  const found = await readOwn(uid, circleId, today)
  const span = found.state === 'ready' ? found.value[0] : undefined
  if (span?.until_date !== until || (span.note ?? '') !== words) return failed('offline')
  changed('circle_away')
  return { state: 'ready', value: null }
}

/** Somebody is back. The days until yesterday stay days away. */
export const endAway = (uid: string, circleId: string, today: string): Promise<Answer<unknown>> =>
  surely(`away ${circleId}`, async () => {
    await ask(backend.rpc('end_circle_away', { _circle: circleId, _today: today }))
    const found = await readOwn(uid, circleId, today)
    if (found.state !== 'ready') return found
    if (found.value.length > 0) return failed('offline')
    changed('circle_away')
    return { state: 'ready', value: null }
  })
