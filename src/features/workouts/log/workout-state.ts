import { isFilled } from '../set-rules'
import { newDraft, type WorkoutDraft, type WorkoutEntry } from './workout-draft'

/** A workout as the screen knows it. */
export type Workout = Omit<WorkoutDraft, 'entries'> & {
  entries: WorkoutEntry[]
  /** The phone has looked for a workout that was left unfinished. */
  ready: boolean
  /** When the workout that came back had begun. */
  restoredAt: number | null
  /** Set by set instead of as a list. */
  guided: boolean
  /** Left out of the guided workout, by their keys. */
  skipped: string[]
  /** It came from a program's day. */
  asPlanned: boolean
  hint: string | null
  /** The earlier workout that is on its way to be filled in. */
  filling: string | null
  /** Another workout was to be filled in while this one is open. */
  busy: boolean
  notice: string | null
  /** All of it is stored, and the screen leaves. */
  finished: boolean
  restStartedAt: number | null
  restTarget: number
}

const REST_SECONDS = 90

export const NOT_LOADED = 'Could not load that workout. Check your connection and try again.'
export const NOTHING_YET = 'Log at least one set before finishing.'
export const NOT_SAVED =
  'Could not save the workout. It is kept on this phone. Check your connection and tap Finish again.'
export const UNKEPT =
  "Could not save the workout, and this phone can't keep it right now. Stay on this page and tap Finish again."
export const AS_LAST_TIME =
  "Last time's sets are in grey. Tick each one as you do it, type only what changed, or Finish to save them all as last time."

export const planned = (label: string) =>
  `${label}: the targets are in grey, with the weight you lifted last time where there is one. Tick each set as you do it and type only what changed.`

export const partlySaved = (names: string[], isKept = true) =>
  `The session saved but ${names.length === 1 ? 'one exercise' : `${names.length} exercises`} did not: ${names.join(', ')}. ${isKept ? 'Everything is kept on this phone.' : "This phone can't keep them right now: stay on this page."} Tap Finish again and only those will be sent.`

/** What to say of a workout that comes back after a part of it was stored. */
export function stillUnsaved({ sent, ended, entries, savedKeys }: WorkoutDraft): string | null {
  const unsaved = entries.filter(({ key, sets }) => !savedKeys.includes(key) && sets.some(isFilled))
  return sent === 'session' && ended && unsaved.length > 0 ? partlySaved(unsaved.map(({ name }) => name)) : null
}

export const begin = (): Workout => ({
  ...newDraft(),
  entries: [],
  ready: true,
  restoredAt: null,
  guided: false,
  skipped: [],
  asPlanned: false,
  hint: null,
  filling: null,
  busy: false,
  notice: null,
  finished: false,
  restStartedAt: null,
  restTarget: REST_SECONDS,
})
