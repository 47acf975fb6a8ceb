import { type Answer, failed } from '@/core/data/answer'
import { clearDraft, writeDraft } from '@/core/data/drafts'
import { isoDay } from '@/core/days'
import { uuidv4 } from '@/core/ids'
import { select, success, tap, warn } from '@/ui/haptics'
import { sealMoment } from '@/ui/motion/raise-moments'
import { takeBackDiscarded } from '../discarded'
import { exerciseKey } from '../exercise-names'
import { sendWorkoutLater } from '../finished'
import type { Program } from '../program-rules'
import { isNewHeaviest } from '../record-rules'
import { countedIn, fillFromGhosts, isWorkSet, setAfter, tickSet, type WorkoutSet } from '../set-rules'
import { isAutoLabel } from '../typed-workout'
import { entriesOf, entriesOfDay, isOutdone, withLastSets } from './fill-rules'
import { loadHistory, loadLastSets, loadWorkout } from './lookups'
import { restLeft } from './rest-rules'
import { saveWorkout } from './save-workout'
import { beginSaving } from './under-way'
import {
  draftKey,
  draftOf,
  endOf,
  keepDraft,
  keptByAnother,
  newEntry,
  restoreDraft,
  type WorkoutDraft,
  type WorkoutEntry,
} from './workout-draft'
import {
  AS_LAST_TIME,
  begin,
  NOT_LOADED,
  NOT_SAVED,
  NOTHING_YET,
  partlySaved,
  planned,
  stillUnsaved,
  UNKEPT,
  type Workout,
} from './workout-state'

/** A screen that stood open for so long without an exercise was no workout yet. */
const IDLE_MS = 60 * 60_000

/** The workout that a person logs: there is one at a time, whichever screens show it. */
export function openWorkout(uid: string) {
  let state: Workout = { ...begin(), ready: false }
  const listeners = new Set<() => void>()
  /** No screen shows it any more. The next one has a workout of its own, and what comes late here isn't written over it. */
  let left = false
  /** The phone couldn't keep its last words: they are only here. */
  let unkept = false
  /** The earlier workout that was asked for while this one was being saved: it takes its place. */
  let next: string | null = null

  function show(next: Partial<Workout>) {
    state = { ...state, ...next }
    for (const listener of listeners) listener()
  }
  /** Of a finished workout nothing is written any more. */
  const keep = async () => {
    if (state.ready && !state.finished && !left) unkept = !(await keepDraft(uid, state))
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
    change({
      ...next,
      notice: state.notice === NOTHING_YET ? null : state.notice,
      savedKeys: savedBut(key),
      entries: changed(key, ({ sets }) => ({ sets: to(sets) })),
    })

  /** What isn't the workout's but the visit's stays. */
  const empty = (): Workout => ({ ...begin(), restTarget: state.restTarget })

  const lacksLast = ({ ghost, plan }: WorkoutEntry) => !ghost || plan !== undefined

  /** Its history and last time's sets. Where one of them can't be read, both are looked for again. */
  async function findEarlier(entry: WorkoutEntry) {
    const { key, name } = entry
    const [history, last] = await Promise.all([
      loadHistory(name),
      lacksLast(entry) ? loadLastSets(uid, name, state.sessionId) : [],
    ])
    changeEntry(key, (now) => ({
      ...(last && last.length > 0 && lacksLast(now) && withLastSets(now, last)),
      ...(history && !lacksLast(now) && isOutdone(now, history) && { aim: null }),
      history: last && history,
      loadingHistory: false,
    }))
  }
  /** For exercises that are back: answers that came without them are lost. */
  const findMissing = () => state.entries.filter(({ loadingHistory }) => loadingHistory).forEach(findEarlier)

  /** Fills an empty workout, unless another came first. */
  function fill(entries: WorkoutEntry[], next: Partial<Workout>) {
    if (state.entries.length > 0) return show({ busy: true })
    change({ ...empty(), name: state.name, entries, ...next })
    for (const entry of entries) void findEarlier(entry)
  }

  /** Shows what the phone has kept of a workout. */
  function showKept(found: WorkoutDraft | null) {
    const entries = found?.entries.map((entry) => ({ ...entry, history: [], loadingHistory: true })) ?? []
    const notice = found && stillUnsaved(found)
    show({ ...found, entries, restoredAt: found?.startedAt ?? null, ready: true, finishing: false, notice })
  }

  async function restore() {
    await sendCutSave(uid)
    showKept(await restoreDraft(uid))
    // Also a draft that can't be put back goes now.
    await keep()
    findMissing()
  }

  let restoring: Promise<void> | undefined

  /** Nobody shows it any more, and its save has ended: the phone's copy says the rest. */
  function letGo() {
    if (listeners.size > 0 || unkept || (state.finishing && !state.finished)) return
    left = true
    workouts.delete(uid)
  }

  /** Empties the workout, and answers what may be put back: another one, where the server may have had this. */
  function discard(): Workout {
    const before = state
    change(empty())
    if (before.sent !== 'maybe') return before
    void takeBackDiscarded(uid, before.sessionId)
    return { ...before, sessionId: uuidv4(), sent: 'nothing' }
  }

  type Shown = Pick<WorkoutLog, 'open' | 'putBack' | 'putSetBack'>

  /** Into the workout that is shown now: whoever takes something back may have left this screen. */
  async function takeBack(put: (shown: Shown) => Answer<null>): Promise<Answer<null>> {
    const shown: Shown = left ? workoutOf(uid) : log
    await shown.open()
    return put(shown)
  }

  const log = {
    uid,
    state: () => state,
    subscribe(listener: () => void) {
      listeners.add(listener)
      left = false
      workouts.set(uid, log)
      return () => {
        listeners.delete(listener)
        letGo()
      }
    },
    open() {
      restoring ??= restore()
      return restoring
    },
    /** Takes over what another tab of the browser has made of the workout since it was shown here. */
    async catchUp() {
      const before = state
      if (!state.ready || state.finishing) return
      const found = await keptByAnother(uid, state)
      // What this tab couldn't keep is only here.
      if (found === undefined || state !== before || unkept) return
      show(empty())
      showKept(found)
      findMissing()
    },
    /** False: another workout is open. */
    async bringBack(workout: WorkoutDraft): Promise<boolean> {
      await log.open()
      if (state.entries.length > 0 && !state.finished) return false
      show(empty())
      showKept(workout)
      await keep()
      findMissing()
      return true
    },
    /** Of a workout that was finished elsewhere nothing is left when its screen comes back. */
    visit() {
      if (!state.finished) return
      show(empty())
      if (next) void log.repeatWorkout(next)
      next = null
    },
    goesOn: () => next !== null,

    addExercise(typed: string) {
      const name = typed.trim()
      if (!name) return
      tap()
      const isFirst = state.entries.length === 0
      const idle = isFirst && Date.now() - state.startedAt > IDLE_MS
      const entry = newEntry(name, `${name}-${Date.now()}`)
      // Why an earlier workout didn't come says nothing of this one.
      const hint = isFirst ? null : state.hint
      change({ entries: [...state.entries, entry], filling: null, hint, ...(idle && { startedAt: Date.now() }) })
      void findEarlier(entry)
    },

    /** Fills in an earlier workout, its sets as ghosts. Of several choices the last one counts. */
    async repeatWorkout(sessionId: string) {
      if (state.filling === sessionId) return
      if (state.finishing) {
        next = sessionId
        return
      }
      show({ hint: null, busy: state.entries.length > 0 })
      // The list says why not.
      if (state.busy) return log.seeList()
      show({ filling: sessionId })
      const earlier = await loadWorkout(uid, sessionId)
      if (state.filling !== sessionId) return
      show({ filling: null })
      if (earlier.state !== 'ready') return show({ hint: NOT_LOADED })
      const { label, exercises } = earlier.value
      if (exercises.length === 0) return show({ hint: 'That workout has no sets to repeat.' })
      // A program goes on by the names of its days.
      fill(entriesOf(exercises, Date.now()), { hint: AS_LAST_TIME, ...(!isAutoLabel(label) && { name: label }) })
    },

    /** Fills in a day of a program, to be done set by set. */
    startProgram(program: Program, dayIndex: number) {
      const day = program.days[dayIndex]
      if (!day) return
      show({ hint: null, busy: state.entries.length > 0 })
      if (state.busy) return
      const next = { name: day.label, guided: true, asPlanned: true, hint: planned(day.label) }
      fill(entriesOfDay(day, Date.now()), next)
    },

    async retryHistory(key: string) {
      const entry = state.entries.find((one) => one.key === key)
      if (!entry || entry.loadingHistory) return
      changeEntry(key, () => ({ loadingHistory: true }))
      await findEarlier(entry)
    },
    /** For all exercises of which nothing could be read. */
    retryMissed: () =>
      Promise.all(state.entries.filter(({ history }) => history === null).map(({ key }) => log.retryHistory(key))),

    rename: (name: string) => change({ name }),

    updateSet(key: string, place: number, part: Partial<WorkoutSet>) {
      // One that was done already is only corrected.
      const done = state.entries.find((entry) => entry.key === key)?.sets[place]?.done
      const next = done ? {} : { lastSetAt: Date.now() }
      changeSets(key, (sets) => sets.map((set, at) => (at === place ? { ...set, ...part } : set)), next)
    },

    /** Seconds in place of reps, or back, for all that is still to be done. */
    countIn: (key: string, timed: boolean) =>
      changeSets(key, (sets) => sets.map((set) => (set.done ? set : countedIn(set, timed)))),

    addSet(key: string) {
      const ghost = state.entries.find((entry) => entry.key === key)?.ghost
      const another = (sets: WorkoutSet[]) => [
        ...sets,
        ...sets.slice(-1).map((last) => setAfter(last, ghost?.[sets.length - 1])),
      ]
      changeSets(key, another, { restStartedAt: Date.now() })
    },

    /** Answers how to take that back. A warm-up's ghost goes with it, or the next set would ask for its light weight. */
    removeSet(key: string, place: number, set: WorkoutSet): () => Promise<Answer<null>> {
      const ghost = state.entries.find((entry) => entry.key === key)?.ghost?.[place]
      const warmup = ghost?.isWarmup ? ghost : undefined
      changeSets(key, (sets) => sets.filter((_, at) => at !== place))
      if (warmup) changeEntry(key, (entry) => ({ ghost: entry.ghost?.filter((_, at) => at !== place) }))
      return () => takeBack((shown) => shown.putSetBack(key, place, set, warmup))
    },
    putSetBack(key: string, place: number, set: WorkoutSet, warmup?: WorkoutSet): Answer<null> {
      if (state.finishing || !state.entries.some((entry) => entry.key === key)) return failed('gone')
      const putInto = (sets: WorkoutSet[], one: WorkoutSet) => [...sets.slice(0, place), one, ...sets.slice(place)]
      changeSets(key, (sets) => putInto(sets, set))
      if (warmup) changeEntry(key, ({ ghost = [] }) => ({ ghost: putInto(ghost, warmup) }))
      return { state: 'ready', value: null }
    },

    /** With its last exercise the workout is gone. Answers how to take that back. Not while it is being stored. */
    removeEntry(key: string): (() => Promise<Answer<null>>) | null {
      if (state.finishing) return null
      const place = state.entries.findIndex((entry) => entry.key === key)
      const entries = state.entries.filter((entry) => entry.key !== key)
      const before = entries.length > 0 ? state : discard()
      if (entries.length > 0) change({ entries, savedKeys: savedBut(key) })
      return () => takeBack((shown) => shown.putBack(before, place))
    },

    /** The same for the whole workout. */
    discardDraft(): (() => Promise<Answer<null>>) | null {
      if (state.finishing) return null
      const before = discard()
      return () => takeBack((shown) => shown.putBack(before))
    },

    /** The whole of an earlier state, or into a workout that goes on the exercise of this place alone. */
    putBack(before: Workout, place?: number): Answer<null> {
      const now = state.entries
      // Another workout has begun.
      if (now.length > 0 && place === undefined) return failed('gone')
      const back = before.entries.slice(place, (place ?? 0) + 1)
      change(now.length > 0 ? { entries: [...now.slice(0, place), ...back, ...now.slice(place)] } : before)
      findMissing()
      return { state: 'ready', value: null }
    },

    tick(key: string, place: number) {
      const entry = state.entries.find((one) => one.key === key)
      const set = entry?.sets[place]
      if (!entry || !set) return
      const ticked = tickSet(set, entry.ghost?.[place])
      if (ticked.done) select()
      else tap()
      // Whoever goes on hasn't finished yet.
      const now = Date.now()
      const next = ticked.done ? { restStartedAt: now, lastSetAt: now, ended: null } : {}
      changeSets(key, (sets) => sets.map((one, at) => (at === place ? ticked : one)), next)
      if (!isNewHeaviest(ticked, entry.history ?? [], entry.sets)) return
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

    goGuided: () => show({ guided: true }),
    /** A rest that is over goes with the guided workout; one that runs goes on beside the list. */
    seeList() {
      const { restStartedAt, restTarget } = state
      const rests = restStartedAt !== null && restLeft(restStartedAt, restTarget, Date.now()) > 0
      show({ guided: false, restStartedAt: rests ? restStartedAt : null })
    },
    skip: (key: string) => show({ skipped: [...state.skipped, key] }),
    unskipAll: () => show({ skipped: [] }),
    addRest: (seconds: number) => show({ restTarget: state.restTarget + seconds }),
    endRest: () => show({ restStartedAt: null }),
    say: (notice: string) => show({ notice }),

    /** Takes over the ghosts' values wherever nothing was typed, but for what was skipped. */
    fillAll: () =>
      change({
        savedKeys: state.savedKeys.filter((key) => state.skipped.includes(key)),
        entries: state.entries.map((entry) =>
          state.skipped.includes(entry.key) ? entry : { ...entry, sets: fillFromGhosts(entry.sets, entry.ghost) },
        ),
      }),

    /** Stores the workout, or what is missing of it. Without a connection the phone keeps it, and sends it later. */
    async finish(minutes: number | null): Promise<'stored' | 'later' | 'failed' | 'unkept'> {
      if (state.finishing || !uid) return 'failed'
      if (!state.entries.some(({ sets }) => sets.some(isWorkSet))) {
        show({ notice: NOTHING_YET })
        return 'failed'
      }
      const end = endOf(state, Date.now())
      const seconds = minutes ? minutes * 60 : Math.max(60, Math.round((end - state.startedAt) / 1000))
      const ended = state.ended ?? { day: isoDay(new Date(end)), seconds }
      // Whoever goes on after a failed save goes on from the length they told.
      const startedAt = minutes ? Date.now() - seconds * 1000 : state.startedAt
      const { sent } = state
      // The phone must know that something may have been sent, whatever becomes of the answer.
      show({ finishing: true, notice: null, startedAt, ended, sent: sent === 'nothing' ? 'maybe' : sent })
      await keep()
      const before = state
      const endSaving = beginSaving(uid, { ...draftOf(before), ended })
      const { done, offline, failed, ...saved } = await saveWorkout(uid, { ...before, sent, ended })

      // What was changed meanwhile isn't stored as it stands now.
      const setsOf = (key: string) => before.entries.find((entry) => entry.key === key)?.sets
      const newer = state.entries.filter(({ key, sets }) => setsOf(key) !== sets).map(({ key }) => key)
      const savedKeys = saved.savedKeys.filter((key) => !newer.includes(key))
      change({ ...saved, savedKeys, finishing: offline })
      const later = offline && (await sendWorkoutLater(uid, { ...draftOf(state), ended }))
      endSaving(done)
      if (done && newer.length > 0) return log.finish(null)
      if (!done && !later) {
        show({ finishing: false, busy: next !== null })
        next = null
        await keep()
        warn()
        show({ notice: failed.length > 0 ? partlySaved(failed, !unkept) : unkept ? UNKEPT : NOT_SAVED })
        letGo()
        return unkept ? 'unkept' : 'failed'
      }
      show({ finishing: true, finished: true, restStartedAt: null })
      unkept = false
      await clearDraft(draftKey(uid))
      letGo()
      success()
      return later ? 'later' : 'stored'
    },
  }
  return log
}

export type WorkoutLog = ReturnType<typeof openWorkout>

const workouts = new Map<string, WorkoutLog>()

/** The person's workout, the same for all screens that show it. */
export const workoutOf = (uid: string): WorkoutLog => workouts.get(uid) ?? openWorkout(uid)

/** A workout whose save was cut short with the app is sent by itself: the server may have it already, or a part of it. */
export async function sendCutSave(uid: string): Promise<void> {
  const cut = workouts.get(uid)?.state().finishing ? null : await restoreDraft(uid)
  if (!cut?.finishing || !cut.ended || !(await sendWorkoutLater(uid, { ...cut, ended: cut.ended }))) return
  await clearDraft<WorkoutDraft>(draftKey(uid), ({ sessionId }) => sessionId === cut.sessionId)
}

/** A finished workout of which the server refused a part is there again to be changed. False while another one is open. */
export async function bringBack(uid: string, workout: WorkoutDraft): Promise<boolean> {
  const shown = workouts.get(uid)
  if (shown) return shown.bringBack(workout)
  if (await restoreDraft(uid)) return false
  await writeDraft(draftKey(uid), workout)
  return true
}
