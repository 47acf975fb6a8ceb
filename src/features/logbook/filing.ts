import { failureWords } from '@/core/data/failure-words'
import { deleteOne } from '@/core/data/writes'
import { tellMeasured } from '@/core/day/measured'
import { isoDay } from '@/core/days'
import type { ActivityKind } from '@/features/health/exercise-types'
import { quickWorkout, WORKOUT_LIMITS } from '@/features/health/quick-workout'
import { addEntry, deleteEntry } from '@/features/money/entries-store'
import { addCheckin, deleteCheckin } from '@/features/moods/checkin-store'
import type { Mood } from '@/features/moods/mood-rules'
import { toMinor } from './figures'

/** What was filed, for taking it back. */
export type FiledLog = { kind: 'money' | 'workout' | 'checkin'; id: string }

/**
 * Filed, and whether a rule has ticked a habit for it, or the sentence of why not. The id is the card's own: filed again, it is
 * the same thing.
 */
export type FileResult = { filed: FiledLog; ruled?: boolean } | { error: string }

export async function fileMoney(
  uid: string,
  {
    id,
    date,
    amount,
    ...words
  }: {
    id: string
    date: string
    amount: number
    currency: string
    category: string
    note: string
    kind: 'spent' | 'received'
  },
): Promise<FileResult> {
  const amountMinor = toMinor(amount, words.currency)
  if (amountMinor === null) return { error: "That amount doesn't look right." }
  const saved = await addEntry(uid, id, { ...words, localDate: date, amountMinor })
  if (saved.state === 'ready') return { filed: { kind: 'money', id } }
  return { error: failureWords(saved, { otherwise: "That didn't save. Your line is still here; try again." }) }
}

/** The evening of an earlier day, as nobody said when it was. */
function endOf(date: string, now: Date): Date {
  if (date === isoDay(now)) return now
  const [year = 0, month = 1, day = 1] = date.split('-').map(Number)
  return new Date(year, month - 1, day, 18)
}

export async function fileWorkout(
  uid: string,
  workout: {
    id: string
    date: string
    activity: ActivityKind
    minutes: number
    distanceM: number | null
    label: string
  },
  now = new Date(),
): Promise<FileResult> {
  const { id, date, activity, minutes, distanceM, label } = workout
  // Only what has no kind of its own needs its name.
  const name = activity === 'other' ? label : null
  const saved = await quickWorkout(uid, minutes, activity, id, endOf(date, now), distanceM, name)
  if (saved.state !== 'ready') return { error: failureWords(saved, WORKOUT_LIMITS) }
  return { filed: { kind: 'workout', id: saved.value.id }, ruled: (await tellMeasured(uid)) > 0 }
}

export async function fileCheckin(
  uid: string,
  { id, mood, note }: { id: string; mood: Mood; note: string },
): Promise<FileResult> {
  const saved = await addCheckin(uid, { mood, energy: null, tags: [], note, source: 'today' }, id)
  if (saved.state === 'ready') return { filed: { kind: 'checkin', id: saved.value.id } }
  return {
    error: failureWords(saved, {
      missing: "Check ins aren't on yet.",
      offline: "You're offline. Your line is still here; try again.",
      otherwise: "That didn't save. Try again.",
    }),
  }
}

/** Whether it is gone, also when it went elsewhere. */
export async function undoFiled({ kind, id }: FiledLog): Promise<boolean> {
  if (kind === 'money') return (await deleteEntry({ id, receiptPath: null })).state === 'ready'
  if (kind === 'checkin') return (await deleteCheckin(id)).state === 'ready'
  return (await deleteOne('activity_sessions', id)).state === 'ready'
}
