import { type Answer, ask, type Failed, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { failureWords } from '@/core/data/failure-words'
import { surely } from '@/core/data/last-press'
import { writeOver } from '@/core/data/write-over'
import { updateOne } from '@/core/data/writes'
import { isoDay, shiftDay } from '@/core/days'
import { uuidv4 } from '@/core/ids'
import { dayOf } from './health-rules'
import { isTyped, type LoggedSleep, loggedByDay } from './night-rules'
import { loggedSleepMinutes } from './tool-rules'
import { change, type Loaded, load, logged, removeOfDay, type Sentence, save, TOOL_FAILED, write } from './tool-writes'
import { knownStays } from './zones'

export const NIGHT_OPEN = "A night is already open. Tap I'm up first."
export const NIGHT_TOO_LONG = 'That night ran over 20 hours, so it was not kept.'
const NIGHT_CLOSED = 'That night was already closed.'
const NIGHT_TOO_SHORT = 'That night was under a minute, so it was not kept.'

type NightRow = {
  id: string
  local_date: string | null
  bed_at: string
  wake_at: string | null
  quality: number | null
  note: string | null
}
/** A night is open until it has a `wake_at`; its minutes are null as long. */
export type SleepLog = NightRow & { minutes: number | null; is_typed?: boolean }

const NIGHT = 'id, local_date, bed_at, wake_at, quality, note'

const withMinutes = <T extends NightRow>(night: T): T & SleepLog => ({
  ...night,
  minutes: loggedSleepMinutes(Date.parse(night.bed_at), night.wake_at ? Date.parse(night.wake_at) : null),
})

export async function loadOpenNight(uid: string): Promise<{ open: SleepLog | null } & Loaded> {
  const { data, ...state } = await load(() =>
    backend.from('sleep_logs').select(NIGHT).eq('user_id', uid).is('wake_at', null).maybeSingle(),
  )
  return { open: data && withMinutes(data), ...state }
}

/** The nights that ended between two days, both included. */
export async function loadSleepLogs(uid: string, from: string, to: string): Promise<{ logs: SleepLog[]; ok: boolean }> {
  const { data, failed } = await load(() =>
    backend
      .from('sleep_logs')
      // Whatever there is: an older server doesn't tell which were typed.
      .select('*')
      .eq('user_id', uid)
      .gte('local_date', from)
      .lte('local_date', to)
      .not('wake_at', 'is', null)
      .order('bed_at'),
  )
  return { logs: (data ?? []).map(withMinutes), ok: !failed }
}

/** What counts of them, by day. Null: they weren't read. */
export async function loadLogged(uid: string, from: string, to: string): Promise<Map<string, LoggedSleep[]> | null> {
  const [stays, { logs, ok }] = await Promise.all([
    knownStays(),
    // One of these days may have been typed over one beside them, or the other way round.
    loadSleepLogs(uid, shiftDay(from, -1), shiftDay(to, 1)),
  ])
  return ok ? loggedByDay(logs, stays) : null
}

export const goToBed = (uid: string, at = new Date()): Promise<Sentence> =>
  save('go to bed', () => backend.from('sleep_logs').insert({ user_id: uid, bed_at: at.toISOString() }), NIGHT_OPEN)

/** Closes the open night. What can't have been a night is dropped, so that the next one can begin. */
export async function wakeUp(
  night: Pick<SleepLog, 'id' | 'bed_at'>,
  at = new Date(),
): Promise<{ error: Sentence; kept: boolean }> {
  const bed = Date.parse(night.bed_at)
  if (loggedSleepMinutes(bed, at.getTime()) === null) {
    // Only while it is open: another phone may have closed it in time, and this one not know.
    const failed = await change(
      'drop long night',
      () => backend.from('sleep_logs').delete().eq('id', night.id).is('wake_at', null).select('id'),
      NIGHT_CLOSED,
    )
    const ranLong = at.getTime() - bed > 3_600_000
    return { error: failed ?? (ranLong ? NIGHT_TOO_LONG : NIGHT_TOO_SHORT), kept: false }
  }
  const wake_at = at.toISOString()
  const closed = await surely(`night ${night.id}`, () =>
    write('wake up', () =>
      backend
        .from('sleep_logs')
        .update({ wake_at, local_date: isoDay(at) })
        .eq('id', night.id)
        // Also where this has closed it already, and only the answer got lost.
        .or(`wake_at.is.null,wake_at.eq."${wake_at}"`)
        .select('id'),
    ),
  )
  if (closed.state !== 'ready') return { error: failureWords(closed), kept: false }
  const kept = closed.value.length > 0
  return { error: kept ? null : NIGHT_CLOSED, kept }
}

type NightNote = { note?: string | null }

const noteOf = ({ note }: NightNote) => ({ note: note?.trim() || null })

/**
 * Leaves the note alone unless one is given; null empties it. One that another phone has written stays, unless the person has
 * `seen` it.
 */
export async function rateNight(
  id: string,
  quality: number | null,
  note?: string | null,
  seen: readonly NightNote[] = [],
): Promise<Sentence> {
  if (note !== undefined) {
    const noted = await writeOver('sleep_logs', id, noteOf({ note }), { seen: seen.map(noteOf) })
    if (logged('note night', noted).state !== 'ready') return failureWords(noted as Failed)
  }
  const rated = logged('rate night', await updateOne('sleep_logs', id, { quality }))
  return rated.state === 'ready' ? null : failureWords(rated, { gone: 'That night is not here any more.' })
}

/**
 * Records a whole night typed afterwards, its ends in milliseconds. Typed again it corrects the typed one that it overlaps,
 * whose rating and note stay. One that was tapped isn't touched: this goes before it, with the rating that it had. `onSaved`
 * hears which one counts now, and before which ones it goes.
 */
export async function logNight(
  uid: string,
  bed: number,
  wake: number,
  quality: number | null,
  onSaved?: (typed: Typed) => void,
): Promise<Sentence> {
  if (loggedSleepMinutes(bed, wake) === null) return 'Bedtime must be before waking, and under 20 hours.'
  if (wake > Date.now() + 60_000) return 'That wake time has not happened yet.'
  const night = { bed_at: new Date(bed).toISOString(), wake_at: new Date(wake).toISOString(), local_date: dayOf(wake) }
  const saved = logged('log night', await surely(`typed nights of ${uid}`, () => putTyped(uid, night, quality)))
  if (saved.state !== 'ready') return TOOL_FAILED
  onSaved?.(saved.value)
  return null
}

type Typed = { id: string; over: string[] }
type TypedNight = { bed_at: string; wake_at: string; local_date: string }

/** Sent again it finds the night that it has made. */
async function putTyped(uid: string, night: TypedNight, quality: number | null): Promise<Answer<Typed>> {
  const overlapped = await ask(
    backend
      .from('sleep_logs')
      // Whatever there is, as above.
      .select('*')
      .eq('user_id', uid)
      .lt('bed_at', night.wake_at)
      .gt('wake_at', night.bed_at)
      .order('bed_at'),
  )
  if (overlapped.state !== 'ready') return overlapped
  const nights = overlapped.value
  const known = nights.find(isTyped)
  const id = known?.id ?? uuidv4()
  const counted = () => ({ id, over: nights.map((one) => one.id) })
  if (known) return mapAnswer(await updateOne('sleep_logs', id, night), counted)
  const typed = { ...night, id, user_id: uid, quality: quality ?? nights[0]?.quality ?? null }
  const saved = await ask(backend.from('sleep_logs').insert({ ...typed, is_typed: true }))
  return mapAnswer(saved.state === 'missing' ? await ask(backend.from('sleep_logs').insert(typed)) : saved, counted)
}

export const removeNight = (id: string): Promise<Sentence> => removeOfDay('sleep_logs', id)
