import { cutText } from '@/core/cut-text'
import { type Answer, ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { addOnce } from '@/core/data/writes'
import { isoDay, timeZone } from '@/core/days'
import { uuidOf } from '@/core/ids'
import { isFilled } from '../set-rules'
import { autoLabel } from '../typed-workout'
import type { Ended, WorkoutDraft } from './workout-draft'

type Entry = WorkoutDraft['entries'][number]

/** A workout that was finished, and is on its way. `times` are its own since it waits to be sent, wherever the phone is by then. */
export type FinishedWorkout = WorkoutDraft & { ended: Ended; times?: Times }

type Times = { started_at: string | null; ended_at: string | null; timezone: string }

/** How far a save came: all of it, or with the names of the exercises that were refused or didn't arrive. */
export type Saved = Pick<WorkoutDraft, 'sent' | 'savedKeys'> & {
  done: boolean
  /** The line was cut: whatever is missing can go by itself later. */
  offline: boolean
  failed: string[]
}

/** Ids come from the session's, so that whatever is sent twice is one row. */
const exerciseId = (draft: WorkoutDraft, key: string) => uuidOf(`${draft.sessionId} ${key}`)
const setId = (draft: WorkoutDraft, key: string, place: number) => uuidOf(`${draft.sessionId} ${key} ${place}`)

export const labelOf = ({ name, entries }: Pick<WorkoutDraft, 'name' | 'entries'>): string =>
  cutText(name.trim(), 80) || autoLabel(entries.filter(({ sets }) => sets.some(isFilled)).map((entry) => entry.name))

/** When a workout took place that is sent hours later: its row would only tell when there was a network again. */
export function timesOf({ day, seconds }: Ended, finishedAt: string): Times {
  const end = new Date(finishedAt)
  const timezone = timeZone()
  // One that was forgotten and finished on another day ended before that.
  if (isoDay(end) !== day) return { started_at: null, ended_at: null, timezone }
  return { started_at: new Date(end.getTime() - seconds * 1000).toISOString(), ended_at: finishedAt, timezone }
}

/**
 * Stores a workout, or what is missing of it. An exercise that may have arrived before is taken away first and sent anew,
 * so that it holds its newest sets.
 */
export async function saveWorkout(uid: string, draft: FinishedWorkout, times?: Times): Promise<Saved> {
  const { sessionId, entries, ended } = draft
  let { sent, savedKeys } = draft
  let offline = false
  const arrived = (answer: Answer<unknown>) => {
    offline ||= answer.state === 'failed' && answer.why === 'offline'
    return answer.state === 'ready'
  }
  if (sent === 'session') {
    const there = await ask(backend.from('activity_sessions').select('id').eq('id', sessionId).maybeSingle())
    if (!arrived(there) || there.state !== 'ready') return { sent, savedKeys, done: false, offline, failed: [] }
    // Removed since, among the workouts or on another phone: then all of it goes again.
    if (!there.value) {
      sent = 'nothing'
      savedKeys = []
    }
  }
  if (sent !== 'session') {
    const row = {
      id: sessionId,
      user_id: uid,
      local_date: ended.day,
      timezone: timeZone(),
      kind: 'gym',
      label: labelOf(draft),
      duration_s: ended.seconds,
      source: 'manual',
      ...times,
    }
    const session = await addOnce('activity_sessions', row, { isOurs: true })
    if (!arrived(session)) return { sent: 'maybe', savedKeys, done: false, offline, failed: [] }
  }

  const rows = entries.flatMap((entry, sort_order) => {
    const sets = entry.sets.filter(isFilled)
    return sets.length === 0 || savedKeys.includes(entry.key) ? [] : [{ ...entry, sets, sort_order }]
  })
  const clean = async () => {
    const saved = savedKeys.map((key) => exerciseId(draft, key))
    return arrived(await removeOthers(sessionId, saved))
  }
  const send = (some: typeof rows) => sendExercises(uid, draft, some)
  const cleaned = sent === 'nothing' || (await clean())
  sent = 'session'
  const all = cleaned ? await send(rows) : null
  if (all && arrived(all)) savedKeys = [...savedKeys, ...rows.map(({ key }) => key)]
  else if (!offline && (await clean())) {
    // One of them is refused: the others needn't wait for it.
    for (const row of rows) {
      const one = await send([row])
      if (arrived(one)) savedKeys = [...savedKeys, row.key]
    }
    await clean()
  }
  const failed = rows.filter(({ key }) => !savedKeys.includes(key)).map(({ name }) => name)
  return { sent, savedKeys, done: cleaned && failed.length === 0, offline, failed }
}

/** Takes away what earlier tries have left of the session, but for these exercises. */
function removeOthers(sessionId: string, kept: string[]): Promise<Answer<unknown>> {
  const others = backend.from('activity_exercises').delete().eq('session_id', sessionId)
  return ask(kept.length > 0 ? others.not('id', 'in', `(${kept.join()})`) : others)
}

async function sendExercises(
  uid: string,
  draft: WorkoutDraft,
  entries: (Entry & { sort_order: number })[],
): Promise<Answer<unknown>> {
  if (entries.length === 0) return { state: 'ready', value: null }
  const exercises = entries.map(({ key, name, sort_order }) => ({
    id: exerciseId(draft, key),
    session_id: draft.sessionId,
    user_id: uid,
    name,
    sort_order,
  }))
  const sets = entries.flatMap((entry) =>
    entry.sets.map(({ reps, weightKg, durationS, isWarmup }, at) => ({
      id: setId(draft, entry.key, at),
      exercise_id: exerciseId(draft, entry.key),
      user_id: uid,
      set_number: at + 1,
      reps,
      weight_kg: weightKg,
      duration_s: durationS,
      is_warmup: isWarmup,
    })),
  )
  const added = await ask(backend.from('activity_exercises').insert(exercises))
  const done = added.state === 'ready' ? await ask(backend.from('activity_sets').insert(sets)) : added
  if (done.state === 'failed') {
    const names = entries.map(({ name }) => name).join(', ')
    console.info(`[workout] ${added === done ? 'exercise' : 'sets'} failed`, names, done.message)
  }
  return done
}
