import { clearDraft } from '@/core/data/drafts'
import { isoDay } from '@/core/days'
import { select, success, tap, warn } from '@/ui/haptics'
import { sealMoment } from '@/ui/motion/raise-moments'
import { exerciseKey } from '../exercise-names'
import { nextTarget, nextTargetLine, warmupGhosts } from '../lift-rules'
import { type Program, programGhosts } from '../program-rules'
import { isNewHeaviest } from '../record-rules'
import { fillFromGhosts, isFilled, isWorkSet, rowsFor, tickSet, type WorkoutSet } from '../set-rules'
import { isAutoLabel } from '../typed-workout'
import { loadHistory, loadLastSets, loadWorkout } from './lookups'
import { saveWorkout } from './save-workout'
import {
  draftKey,
  keepDraft,
  newDraft,
  newEntry,
  restoreDraft,
  type WorkoutDraft,
  type WorkoutEntry,
} from './workout-draft'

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
  /** Another workout was to be filled in while this one is open. */
  busy: boolean
  notice: string | null
  finishing: boolean
  /** All of it is stored, and the screen leaves. */
  finished: boolean
  restStartedAt: number | null
  restTarget: number
}

const REST_SECONDS = 90

const NOT_LOADED = 'Could not load that workout. Check your connection and try again.'
const NOTHING_YET = 'Log at least one set before finishing.'
const NOT_SAVED = 'Could not save the workout. It is kept on this phone. Check your connection and tap Finish again.'
const AS_LAST_TIME =
  "Last time's sets are in grey. Tick each one as you do it, type only what changed, or Finish to save them all as last time."

const planned = (label: string) =>
  `${label}: the targets are in grey, with the weight you lifted last time where there is one. Tick each set as you do it and type only what changed.`

const partlySaved = (names: string[]) =>
  `The session saved but ${names.length === 1 ? 'one exercise' : `${names.length} exercises`} did not: ${names.join(', ')}. Everything is kept on this phone. Tap Finish again and only those will be sent.`

const begin = (): Workout => ({
  ...newDraft(),
  entries: [],
  ready: true,
  restoredAt: null,
  guided: false,
  skipped: [],
  asPlanned: false,
  hint: null,
  busy: false,
  notice: null,
  finishing: false,
  finished: false,
  restStartedAt: null,
  restTarget: REST_SECONDS,
})

const isUntouched = (set: WorkoutSet) => !set.done && !isFilled(set) && set.weightKg === null

/** The workout that a person logs: there is one at a time, whichever screens show it. */
export function openWorkout(uid: string) {
  let state: Workout = { ...begin(), ready: false }
  const listeners = new Set<() => void>()

  function show(next: Partial<Workout>) {
    state = { ...state, ...next }
    for (const listener of listeners) listener()
  }
  /** Of a finished workout nothing is written any more. */
  const keep = async () => {
    if (state.ready && !state.finished) await keepDraft(uid, state)
  }
  const change = (next: Partial<Workout>) => {
    show(next)
    void keep()
  }
  const changed = (key: string, to: (entry: WorkoutEntry) => Partial<WorkoutEntry>) =>
    state.entries.map((entry) => (entry.key === key ? { ...entry, ...to(entry) } : entry))
  const changeEntry = (key: string, to: (entry: WorkoutEntry) => Partial<WorkoutEntry>) =>
    change({ entries: changed(key, to) })
  const savedBut = (key: string) => state.savedKeys.filter((saved) => saved !== key)

  /** An exercise that is stored already goes again, with its newest sets. */
  const changeSets = (key: string, to: (sets: WorkoutSet[]) => WorkoutSet[], next: Partial<Workout> = {}) =>
    change({ ...next, savedKeys: savedBut(key), entries: changed(key, ({ sets }) => ({ sets: to(sets) })) })

  /** What isn't the workout's but the visit's stays. */
  const empty = (): Workout => ({ ...begin(), restTarget: state.restTarget })

  async function findHistory({ key, name }: Pick<WorkoutEntry, 'key' | 'name'>) {
    const history = await loadHistory(name)
    changeEntry(key, () => ({ history, loadingHistory: false }))
  }

  /** Fills an empty workout, unless another came first. */
  function fill(entries: WorkoutEntry[], next: Partial<Workout>) {
    if (state.entries.length > 0) return show({ busy: true })
    change({ ...empty(), name: state.name, entries, ...next })
    for (const entry of entries) void findHistory(entry)
  }

  async function restore() {
    const found = await restoreDraft(uid)
    const entries = found?.entries.map((entry) => ({ ...entry, history: [], loadingHistory: true })) ?? []
    show({ ...found, entries, restoredAt: found?.startedAt ?? null, ready: true })
    // Also a draft that can't be put back goes now.
    await keep()
    for (const entry of entries) void findHistory(entry)
  }

  let restoring: Promise<void> | undefined
  let filling = false

  const log = {
    uid,
    state: () => state,
    subscribe(listener: () => void) {
      listeners.add(listener)
      workouts.set(uid, log)
      return () => {
        listeners.delete(listener)
        if (listeners.size === 0) workouts.delete(uid)
      }
    },
    open() {
      restoring ??= restore()
      return restoring
    },
    /** Of a workout that was finished elsewhere nothing is left when its screen comes back. */
    visit: () => void (state.finished && show(empty())),

    addExercise(typed: string) {
      const name = typed.trim()
      if (!name) return
      tap()
      const entry = newEntry(name, `${name}-${Date.now()}`)
      change({ entries: [...state.entries, entry] })
      void findHistory(entry)
      void loadLastSets(uid, name).then((last) => {
        if (!last?.length) return
        changeEntry(entry.key, ({ sets }) => ({
          ghost: last,
          aim: nextTargetLine(nextTarget(name, last)),
          sets: sets.length === 1 && sets.every(isUntouched) ? rowsFor(last) : sets,
        }))
      })
    },

    /** Fills in an earlier workout, its sets as ghosts. */
    async repeatWorkout(sessionId: string, label: string | null) {
      if (filling) return
      show({ hint: null, busy: state.entries.length > 0 })
      if (state.busy) return
      filling = true
      const earlier = await loadWorkout(uid, sessionId)
      filling = false
      if (earlier.state !== 'ready') return show({ hint: NOT_LOADED })
      if (earlier.value.length === 0) return show({ hint: 'That workout has no sets to repeat.' })
      const now = Date.now()
      const entries = earlier.value.map(({ name, sets }, at) => ({
        ...newEntry(name, `${name}-${now}-${at}`, sets),
        aim: nextTargetLine(nextTarget(name, sets)),
      }))
      fill(entries, { hint: AS_LAST_TIME, ...(isAutoLabel(label) ? {} : { name: label?.trim() }) })
    },

    /** Fills in a day of a program, to be done set by set. */
    startProgram(program: Program, dayIndex: number) {
      const day = program.days[dayIndex]
      if (!day) return
      show({ hint: null, busy: state.entries.length > 0 })
      if (state.busy) return
      tap()
      const now = Date.now()
      const entries = day.exercises.map((exercise, at) =>
        newEntry(exercise.name, `${exercise.name}-${now}-${at}`, programGhosts(exercise, null)),
      )
      fill(entries, { name: day.label, guided: true, asPlanned: true, hint: planned(day.label) })
      day.exercises.forEach(async (exercise, at) => {
        const { name } = exercise
        const last = await loadLastSets(uid, name)
        if (!last?.length) return
        const ghost = programGhosts(exercise, last)
        const warmups = at === 0 ? warmupGhosts(name, ghost[0]?.weightKg ?? null) : []
        const aim = nextTargetLine(nextTarget(name, last, exercise.reps))
        changeEntry(entries[at]?.key ?? '', ({ sets }) =>
          warmups.length > 0 && sets.every(isUntouched)
            ? { ghost: [...warmups, ...ghost], aim, sets: rowsFor([...warmups, ...ghost]) }
            : { ghost, aim },
        )
      })
    },

    retryHistory(key: string) {
      const entry = state.entries.find((one) => one.key === key)
      if (!entry) return
      changeEntry(key, () => ({ loadingHistory: true }))
      void findHistory(entry)
    },

    rename: (name: string) => change({ name }),

    updateSet: (key: string, place: number, part: Partial<WorkoutSet>) =>
      changeSets(key, (sets) => sets.map((set, at) => (at === place ? { ...set, ...part } : set))),

    addSet(key: string) {
      tap()
      const another = (sets: WorkoutSet[]) => {
        const { reps = null, weightKg = null, durationS = null } = sets.at(-1) ?? {}
        return [...sets, { reps, weightKg, durationS: reps === null ? durationS : null, isWarmup: false }]
      }
      changeSets(key, another, { restStartedAt: Date.now() })
    },

    removeSet(key: string, place: number) {
      tap()
      changeSets(key, (sets) => sets.filter((_, at) => at !== place))
    },

    /** With its last exercise the workout is gone. */
    removeEntry(key: string) {
      const entries = state.entries.filter((entry) => entry.key !== key)
      change(entries.length > 0 ? { entries, savedKeys: savedBut(key) } : empty())
    },

    tick(key: string, place: number) {
      const entry = state.entries.find((one) => one.key === key)
      const set = entry?.sets[place]
      if (!entry || !set) return
      const ticked = tickSet(set, entry.ghost?.[place])
      if (ticked.done) select()
      else tap()
      // Whoever goes on hasn't finished yet.
      const next = ticked.done ? { restStartedAt: Date.now(), ended: null } : {}
      changeSets(key, (sets) => sets.map((one, at) => (at === place ? ticked : one)), next)
      if (!isNewHeaviest(ticked, entry.history ?? [])) return
      const { name } = entry
      const value = ticked.weightKg ?? 0
      void sealMoment.show({
        id: `best:${exerciseKey(name) ?? name}:${value}`,
        value,
        unit: 'kg',
        title: `New best: ${name}`,
        sub: `${value} kg × ${ticked.reps}, your heaviest yet.`,
      })
    },

    goGuided: (guided: boolean) => show({ guided }),
    skip: (key: string) => show({ skipped: [...state.skipped, key] }),
    unskipAll: () => show({ skipped: [] }),
    addRest: (seconds: number) => show({ restTarget: state.restTarget + seconds }),
    endRest: () => show({ restStartedAt: null }),
    say: (notice: string) => show({ notice }),

    /** Takes over the ghosts' values wherever nothing was typed, but for what was skipped. */
    fillAll: () =>
      change({
        entries: state.entries.map((entry) =>
          state.skipped.includes(entry.key) ? entry : { ...entry, sets: fillFromGhosts(entry.sets, entry.ghost) },
        ),
      }),

    /** Stores the workout, or what is missing of it, and answers whether all of it is stored. */
    async finish(minutes: number | null): Promise<boolean> {
      if (state.finishing || !uid) return false
      if (!state.entries.some(({ sets }) => sets.some(isWorkSet))) {
        show({ notice: NOTHING_YET })
        return false
      }
      const seconds = minutes ? minutes * 60 : Math.max(60, Math.round((Date.now() - state.startedAt) / 1000))
      const ended = state.ended ?? { day: isoDay(new Date()), seconds }
      const { sent } = state
      // The phone must know that something may have been sent, whatever becomes of the answer.
      show({ finishing: true, notice: null, ended, sent: sent === 'nothing' ? 'maybe' : sent })
      await keep()
      const before = state
      const { failed, ...saved } = await saveWorkout(uid, { ...before, sent })

      // What was changed meanwhile isn't stored as it stands now.
      const setsOf = (key: string) => before.entries.find((entry) => entry.key === key)?.sets
      const newer = state.entries.filter(({ key, sets }) => setsOf(key) !== sets).map(({ key }) => key)
      const savedKeys = saved.savedKeys.filter((key) => !newer.includes(key))
      const done = saved.sent === 'session' && failed.length === 0
      change({ ...saved, savedKeys, finishing: false })
      if (done && newer.length > 0) return log.finish(null)
      if (!done) {
        warn()
        show({ notice: saved.sent === 'session' ? partlySaved(failed) : NOT_SAVED })
        return false
      }
      show({ finishing: true, finished: true })
      await clearDraft(draftKey(uid))
      success()
      return true
    },

    discardDraft() {
      tap()
      change(empty())
    },
  }
  return log
}

export type WorkoutLog = ReturnType<typeof openWorkout>

const workouts = new Map<string, WorkoutLog>()

/** The person's workout, the same for all screens that show it. */
export const workoutOf = (uid: string): WorkoutLog => workouts.get(uid) ?? openWorkout(uid)
