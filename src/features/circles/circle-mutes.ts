import { ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { surely } from '@/core/data/last-press'
import { noteMissing } from '@/core/data/missing'
import { timeWords } from '@/core/date-words'
import { isoDay } from '@/core/days'
import { type Saved, saved } from './saved'

// Whoever mutes a circle's chat still hears when they are mentioned.

/** Until the person turns it back on. */
const FOR_GOOD = '2999-01-01T00:00:00.000Z'

export const MUTE_OPTIONS: { label: string; hours: number | null }[] = [
  { label: 'For 8 hours', hours: 8 },
  { label: 'For a week', hours: 168 },
  { label: 'Until I turn it back on', hours: null },
]

export const muteUntil = (hours: number | null, now = new Date()): string =>
  hours === null ? FOR_GOOD : new Date(now.getTime() + hours * 3_600_000).toISOString()

export const isMuted = (until: string | null | undefined, now = new Date()): boolean =>
  Date.parse(until ?? '') > now.getTime()

export function muteLabel(until: string | null | undefined, now = new Date()): string {
  if (!until || !isMuted(until, now)) return ''
  if (until.startsWith('2999')) return 'Muted'
  const end = new Date(until)
  const day = end.toLocaleDateString(undefined, { weekday: 'short' })
  return `Muted until ${isoDay(end) === isoDay(now) ? timeWords(end) : day}`
}

const noted = <T extends { state: string }>(answer: T): T => {
  if (answer.state === 'missing') noteMissing('circle mute')
  return answer
}

/** Undefined when it can't be read. */
export async function loadMute(uid: string, circleId: string): Promise<string | null | undefined> {
  const row = backend.from('circle_mutes').select('muted_until').match({ user_id: uid, circle_id: circleId })
  const found = noted(await ask(row.maybeSingle()))
  return found.state === 'ready' ? (found.value?.muted_until ?? null) : undefined
}

export async function setMute(uid: string, circleId: string, until: string | null): Promise<Saved> {
  const row = { circle_id: circleId, user_id: uid, muted_until: until, updated_at: new Date().toISOString() }
  const mutes = () => backend.from('circle_mutes').upsert(row, { onConflict: 'circle_id,user_id' })
  const write = () => ask(mutes().select('circle_id').single())
  return saved(
    noted(await surely(`circle mute ${circleId}`, write)),
    'Could not change notifications for this circle. Try again.',
  )
}
