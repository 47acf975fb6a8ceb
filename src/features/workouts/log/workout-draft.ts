import { clearDraft, readDraft, writeDraft } from '@/core/data/drafts'
import { uuidv4 } from '@/core/ids'
import { store } from '@/platform/store'
import type { ProgramExercise } from '../program-rules'
import type { ExerciseHistoryRow } from '../record-rules'
import { firstSet, rowsFor, type WorkoutSet } from '../set-rules'

// A workout while it is logged. The phone keeps it until all of it is stored.

/** One exercise of the workout. */
export type WorkoutEntry = {
  /** Unique within the workout. */
  key: string
  name: string
  sets: WorkoutSet[]
  /** Last time's sets or a program's, by place. They stand in grey and are never stored by themselves. */
  ghost?: WorkoutSet[]
  /** What a program asks for, until last time's sets were found to move on from. The day's first exercise is warmed up for. */
  plan?: { exercise: ProgramExercise; isFirst: boolean }
  /** Earlier loggings, newest first; null when they couldn't be read. */
  history: ExerciseHistoryRow[] | null
  loadingHistory: boolean
  /** What last time asks for now. */
  aim?: string | null
}

/** When Finish was first pressed, and how long the workout was: a save that works hours later tells the same. */
export type Ended = { day: string; seconds: number }

/** What the phone keeps of a workout. */
export type WorkoutDraft = {
  v: 1
  startedAt: number
  name: string
  entries: Pick<WorkoutEntry, 'key' | 'name' | 'sets' | 'ghost' | 'plan'>[]
  /** The session's id, made here: an answer that got lost and a second Finish make one session. */
  sessionId: string
  /** What the server may have of it: nothing, anything, or surely the session's own row. */
  sent: 'nothing' | 'maybe' | 'session'
  /** The entries that are stored as they stand here. */
  savedKeys: string[]
  /** When the last set was done. */
  lastSetAt: number | null
  ended: Ended | null
  /** It is being stored. One that is found so later was cut short, with the app. */
  finishing: boolean
}

export const draftKey = (uid: string) => `workout-draft:${uid}`

export const newDraft = (): WorkoutDraft => ({
  v: 1,
  startedAt: Date.now(),
  name: '',
  entries: [],
  sessionId: uuidv4(),
  sent: 'nothing',
  savedKeys: [],
  lastSetAt: null,
  ended: null,
  finishing: false,
})

/** The workout that was left unfinished, if there is one. */
export async function restoreDraft(uid: string): Promise<WorkoutDraft | null> {
  const found = await readDraft<WorkoutDraft>(draftKey(uid))
  return found?.v === 1 && Array.isArray(found.entries) && found.entries.length > 0 ? { ...newDraft(), ...found } : null
}

/** The part of a workout that the phone keeps. */
export function draftOf(workout: WorkoutDraft): WorkoutDraft {
  const { v, startedAt, name, sessionId, sent, savedKeys, lastSetAt, ended, finishing } = workout
  const entries = workout.entries.map(({ key, name, sets, ghost, plan }) => ({ key, name, sets, ghost, plan }))
  return { v, startedAt, name, entries, sessionId, sent, savedKeys, lastSetAt, ended, finishing }
}

/**
 * What is kept if that isn't this workout: the app may be open twice, in two tabs of a browser, and the other may have changed it
 * or finished it (null). Undefined: nothing else, or the phone can't say.
 */
export async function keptByAnother(uid: string, workout: WorkoutDraft): Promise<WorkoutDraft | null | undefined> {
  // This waits until what was changed here is kept.
  const found = await restoreDraft(uid)
  const text = await store.get(draftKey(uid)).catch(() => undefined)
  const own = workout.entries.length > 0 ? JSON.stringify(draftOf(workout)) : null
  if (text === own) return undefined
  return text === null ? null : (found ?? undefined)
}

/** At once at every change. Without exercises there is nothing to keep. False: the phone couldn't. */
export async function keepDraft(uid: string, workout: WorkoutDraft): Promise<boolean> {
  if (workout.entries.length > 0) return writeDraft(draftKey(uid), draftOf(workout))
  await clearDraft(draftKey(uid))
  return true
}

/** An exercise as it comes into the workout: an empty set for each ghost, its history still to be read. */
export const newEntry = (name: string, key: string, ghost?: WorkoutSet[]): WorkoutEntry => ({
  key,
  name,
  sets: ghost?.length ? rowsFor(ghost) : [firstSet(name)],
  ghost,
  history: [],
  loadingHistory: true,
})

const SHORTEST_MS = 10 * 60_000
const LONGEST_MS = 600 * 60_000

/** Finish pressed so long after the last set was forgotten. */
const FORGOTTEN_MS = 45 * 60_000

/** When a workout ended that is finished now: with its last set, where that lies well back. */
export const endOf = ({ lastSetAt }: Pick<WorkoutDraft, 'lastSetAt'>, now: number): number =>
  lastSetAt !== null && now - lastSetAt > FORGOTTEN_MS ? lastSetAt : now

type Times = Pick<WorkoutDraft, 'sent' | 'ended' | 'startedAt' | 'lastSetAt'>

/**
 * Whether the time since its start can't be how long a workout was: one written down afterwards was "short", and one that
 * was forgotten may be anything. Null where it can, or where the length is known.
 */
export function doubtfulLength(draft: Times, now: number): 'short' | 'forgotten' | null {
  const end = endOf(draft, now)
  const open = end - draft.startedAt
  if (draft.sent === 'session' || draft.ended || (open >= SHORTEST_MS && open <= LONGEST_MS)) return null
  return open < SHORTEST_MS && end === now ? 'short' : 'forgotten'
}
