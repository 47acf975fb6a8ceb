import { useCallback, useEffect, useEffectEvent, useInsertionEffect, useRef, useState } from 'react'
import { type Answer, failed } from '@/core/data/answer'
import { inTurnOf } from '@/core/data/one-at-a-time'
import { useVisit } from '@/core/use-visit'
import { without } from '@/core/without'
import { select, success } from '@/ui/haptics'
import { useLastPress } from '@/ui/screen-kit'
import { answerStep, type HabitEffect } from '../answer-step'
import type { Routine, RoutineRunRecord, RoutineStep, StepAnswer, StepStatus } from '../routine-rules'
import { ensureRun } from '../runs-store'

const TICK_ERROR = "That tick didn't save. Check your connection and try again."

type Runs = readonly RoutineRunRecord[]

type Options = {
  day: string
  /** Habits are only ticked on the day itself. */
  isToday: boolean
  /** The day's runs as far as they are stored. */
  runs: Runs
  /** When they were read, where that was on an earlier visit. */
  readBefore?: string | null
  /** Changes them where the screen has loaded them. */
  change: (update: Update) => void
  /** Told what an answer did to the step's habit. */
  onHabit?: (effect: HabitEffect) => void
}

/** What a tap on a step's box asks for. */
export const tickTarget = (status?: StepStatus): StepStatus | null => (status === 'done' ? null : 'done')

type Update = (runs: RoutineRunRecord[]) => RoutineRunRecord[]

/** Today's card and a run's page may both show a run: what one has written, the other knows at once. */
const places = new Set<(update: Update) => void>()

/**
 * A day's runs while somebody answers their steps: one write a step at a time, of several presses the last one counts, and
 * several steps at once. A day's run is made by its first answer, and only once however quickly others follow.
 */
export function useRuns(uid: string, { day, isToday, runs, readBefore = null, change, onHabit }: Options) {
  const [problem, setProblem] = useState<{ routineId: string; text: string } | null>(null)
  const [effect, setEffect] = useState<(HabitEffect & { day: string }) | null>(null)
  // The habit may be unticked where somebody goes from here.
  useVisit(useCallback(() => () => setEffect(null), []))
  const rows = useLastPress<StepStatus | null>(`routine steps ${day}`, { failed: TICK_ERROR })
  const running = useRef(new Set<string>())
  const making = useRef(new Map<string, Promise<RoutineRunRecord | null>>())
  /** An "Undo" outlives the drawing that offered it. */
  const latest = useRef(runs)
  useEffect(() => {
    latest.current = runs
  }, [runs])

  const hear = useEffectEvent((update: Update) => {
    latest.current = update([...latest.current])
    change(update)
  })
  // Other effects end also while another page lies over this one.
  useInsertionEffect(() => {
    const place = (update: Update) => hear(update)
    places.add(place)
    return () => void places.delete(place)
  }, [])
  const put = (update: Update) => {
    for (const place of places) place(update)
  }

  const stored = (routineId: string) =>
    latest.current.find((run) => run.routineId === routineId && run.localDate === day) ?? null

  /** The stored run, made where there is none. */
  async function ensure(routineId: string, lighter: boolean): Promise<RoutineRunRecord | null> {
    const known = stored(routineId)
    if (known) return known
    const key = `${routineId} ${day}`
    const made = making.current.get(key) ?? ensureRun(uid, routineId, day, lighter).catch(() => null)
    making.current.set(key, made)
    const run = await made
    making.current.delete(key)
    if (run && !stored(routineId)) put((now) => (now.some(({ id }) => id === run.id) ? now : [run, ...now]))
    return stored(routineId) ?? run
  }

  /**
   * Answers a step, or takes its answer back with null. True when that is how it stands in the end, undefined when a later press
   * on it counts.
   */
  async function answer(
    routine: Pick<Routine, 'id' | 'name'>,
    step: RoutineStep,
    status: StepStatus | null,
    lighter = false,
  ): Promise<boolean | undefined> {
    if (!uid) return false
    running.current.add(step.id)
    setProblem(null)
    setEffect(null)

    const known = stored(routine.id)?.steps[step.id]?.status ?? null
    const before = readBefore ? rows.shown(step.id, known, readBefore) : known
    let isSaved = false
    const end = await rows.press(step.id, before, status, async (next) => {
      isSaved = false
      const run = await ensure(routine.id, lighter)
      const options = { habits: isToday, routineName: routine.name }
      const answered = run && (await answerStep(uid, run, step, next, options))
      if (answered?.habit) {
        setEffect({ ...answered.habit, day })
        onHabit?.(answered.habit)
      }
      if (!answered?.ok) return false
      const given = answered.run.steps[step.id]
      put((now) => now.map((one) => (one.id === run?.id ? withStep(one, step.id, given) : one)))
      isSaved = true
      return true
    })
    if (end === undefined) return undefined
    running.current.delete(step.id)
    if (end !== status) return isSaved ? undefined : false
    if (status === 'done') success()
    else select()
    return true
  }

  /** Changes the run itself: finishes it, opens it again, makes it lighter. One press after another, each from what is stored. */
  const write = (
    routineId: string,
    save: (run: RoutineRunRecord) => Promise<Answer<RoutineRunRecord>>,
    lighter = false,
  ): Promise<Answer<unknown>> =>
    inTurnOf(`changes of a run ${routineId} ${day}`, async () => {
      const run = await ensure(routineId, lighter)
      const saved = run ? await save(run) : failed('offline')
      if (saved.state !== 'ready') return saved
      const { id, finishedAt, note, lighter: isLighter } = saved.value
      put((now) => now.map((one) => (one.id === id ? { ...one, finishedAt, note, lighter: isLighter } : one)))
      return saved
    })

  /** The answers under way lie over what is stored, so that no reload takes them back. */
  function shown({ id: routineId, steps }: Pick<Routine, 'id' | 'steps'>): RoutineRunRecord | null {
    const run = runs.find((one) => one.routineId === routineId && one.localDate === day) ?? null
    const unstored = { id: '', routineId, localDate: day, startedAt: '', finishedAt: null, lighter: false, note: null }
    return steps.reduce((now, { id }) => {
      const before = run?.steps[id]
      const status = rows.shown(id, before?.status ?? null, readBefore)
      if (status === (before?.status ?? null)) return now
      const answer = status && { at: '', tickedHabitId: null, tickedHabitLogId: null, ...before, status }
      return withStep(now ?? { ...unstored, steps: {} }, id, answer ?? undefined)
    }, run)
  }

  return {
    /** What to show of a routine's run; null while nothing is answered. */
    shown,
    stored,
    answer,
    write,
    /** Whether an answer of this routine is still on its way. */
    isBusy: () => running.current.size > 0,
    /** Whether a step's own answer is still on its way, or what it does to its habit. */
    isAnswering: rows.isWriting,
    /** Why a step's own last answer wasn't saved. */
    errorOf: rows.errorOf,
    problem,
    setProblem,
    /** What the last answer did to its habit. */
    effect: effect?.day === day ? effect : null,
  }
}

const withStep = (run: RoutineRunRecord, stepId: string, answer: StepAnswer | undefined): RoutineRunRecord => {
  const others = without(run.steps, stepId)
  return { ...run, steps: answer ? { ...others, [stepId]: answer } : others }
}
