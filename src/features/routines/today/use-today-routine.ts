import { useCallback, useEffect, useRef, useState } from 'react'
import { type Answer, failed } from '@/core/data/answer'
import { whenAtRest } from '@/core/data/at-rest'
import { openChanges } from '@/core/data/row-changes'
import { heldUnder } from '@/core/data/use-held'
import { useLoad } from '@/core/data/use-load'
import { useNow } from '@/core/day/use-today'
import { useVisit } from '@/core/use-visit'
import { warn } from '@/ui/haptics'
import { toast } from '@/ui/motion-kit'
import { draftKey } from '../draft-keys'
import { clearRunning } from '../notices'
import { routineForNow, runDayOf } from '../rhythm-rules'
import { nextStep, partNow, type Routine, type RoutineStep } from '../routine-rules'
import { habitEffectLine } from '../run/habit-words'
import { useRuns } from '../run/use-runs'
import { finishRun, type RunNote, reopenRun, usualMinutes } from '../runs-store'
import { askedSteps, isRunDone } from './card-rules'
import { loadTodayRoutines, todayRoutinesKey } from './today-store'

/** So long a step that was just ticked stays where it is. */
const TICKED_MS = 420
const NOT_FINISHED = "That step saved, but the routine didn't finish. Open it to finish."
const NOT_UNDONE = "Couldn't undo that. The step is still ticked."

/** The routine that it is time for, with what can be done about its next step. */
export function useTodayRoutine(uid: string, date: string) {
  const { data, change } = useLoad(uid && todayRoutinesKey(uid, date), () => loadTodayRoutines(uid, date), [
    'routines',
    'routine_steps',
    'routine_runs',
    'routine_run_steps',
    'routine_away',
  ])
  const loaded = data?.state === 'ready' ? data.value : null
  const runs = useRuns(uid, {
    day: date,
    isToday: true,
    runs: loaded?.runs ?? [],
    // An answer that comes after midnight has nothing to change in the new day.
    change: (update) =>
      change((now) =>
        now.state === 'ready' && now.value.day === date
          ? { ...now, value: { ...now.value, runs: update(now.value.runs) } }
          : now,
      ),
  })

  const part = partNow(new Date(useNow()).getHours())
  const done = (loaded?.runs ?? []).map(runDayOf)
  const dueOf = (routines: Routine[]) => routineForNow(routines, done, date, part, loaded?.aways)
  const isAnswered = (one: Routine) =>
    one.id !== runs.problem?.routineId &&
    loaded?.runs.some((run) => run.routineId === one.id && isRunDone(one, run, date))
  // One that was ticked to its end on its own page, without "Finish", lets the next one go first that has steps today.
  const other = loaded && dueOf(loaded.routines.filter((one) => !isAnswered(one)))
  const routine = other && askedSteps(other, null, date).length > 0 ? other : loaded && dueOf(loaded.routines)
  const run = routine && runs.shown(routine)
  const asked = routine ? askedSteps(routine, run, date) : []

  const [ticked, setTicked] = useState<RoutineStep | null>(null)
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  useEffect(() => () => clearTimeout(timer.current), [])

  /** "Undo" ends when somebody leaves this tab or opens the run, where they may answer the same step; what it said does, too. */
  const visit = useRef(0)
  const undoable = useRef<(() => unknown) | null>(null)
  const { setProblem } = runs
  const leave = useCallback(() => {
    visit.current += 1
    setProblem(null)
  }, [setProblem])
  useVisit(useCallback(() => leave, [leave]))

  const usual = useUsualMinutes(routine?.id ?? null)

  async function finishIfLast({ id }: Routine, steps: RoutineStep[]): Promise<boolean> {
    const stored = runs.stored(id)
    if (!stored || stored.finishedAt || runs.isBusy() || nextStep(stored, steps)) return false
    const write = (changes?: Partial<RunNote>, seen?: Partial<RunNote>[]) =>
      runs.write(id, (now) => finishRun(now, changes, seen))
    const noteKey = draftKey.runNote(uid, `${id}:${date}`)
    const finish = async () => {
      // Whoever has the routine's own page open may still be typing there.
      if (heldUnder(noteKey)) return write()
      // What was typed there and left goes along.
      const note = openChanges(noteKey, { note: stored.note ?? '' })
      await note.open()
      return note.save(write, true)
    }
    if ((await finish()).state !== 'ready') {
      warn()
      setProblem({ routineId: id, text: NOT_FINISHED })
      return false
    }
    void clearRunning()
    return true
  }

  async function undo(
    of: Routine,
    step: RoutineStep,
    finished: boolean,
    begunAt: number,
  ): Promise<Answer<unknown> | undefined> {
    // Whoever has gone on may have answered the step again.
    if (begunAt !== visit.current) return failed('gone')
    const reopened = finished && (await runs.write(of.id, reopenRun)).state === 'ready'
    const undone = reopened === finished && (await runs.answer(of, step, null))
    if (undone) return
    if (reopened) await runs.write(of.id, (now) => finishRun(now))
    // It was ticked again meanwhile.
    if (undone === undefined) return
    setProblem({ routineId: of.id, text: NOT_UNDONE })
    throw new Error(NOT_UNDONE)
  }

  async function tick(step: RoutineStep) {
    if (!routine || ticked) return
    const begunAt = visit.current
    // "Undo" is about the last tick.
    if (undoable.current) toast.end(undoable.current)
    const mine = () => undo(routine, step, finished, begunAt)
    let finished = false
    undoable.current = mine
    setTicked(step)
    clearTimeout(timer.current)
    timer.current = setTimeout(() => setTicked(null), TICKED_MS)
    if (!(await runs.answer(routine, step, 'done', run?.lighter))) return setTicked(null)
    finished = await finishIfLast(routine, asked)
    const isHere = begunAt === visit.current && undoable.current === mine
    toast.show({ text: 'Ticked.', undo: isHere ? mine : undefined })
  }

  // It may be told of a routine that has just been finished, while the next one shows.
  const { effect, problem } = runs
  const next = nextStep(run, asked)
  const linked = loaded?.routines.flatMap(({ steps }) => steps).find(({ habitId }) => habitId === effect?.habitId)

  return {
    /** Null while nothing is due, or nothing is known. */
    due: routine && asked.length > 0 ? { routine, run, asked, part } : null,
    ticked: ticked && asked.some(({ id }) => id === ticked.id) ? ticked : null,
    usual,
    habitLine: effect && habitEffectLine(effect, linked?.habitName ?? null, true),
    error: problem && problem.routineId === routine?.id ? problem.text : next && runs.errorOf(next.id),
    tick: (step: RoutineStep) => void tick(step),
    leave,
  }
}

/** Asked once the screen has everything that it begins with. */
function useUsualMinutes(routineId: string | null): number | null {
  const [usual, setUsual] = useState<{ routineId: string; minutes: number | null } | null>(null)
  useEffect(() => {
    if (!routineId) return
    let isWanted = true
    const stop = whenAtRest(async () => {
      const minutes = await usualMinutes(routineId)
      if (isWanted) setUsual({ routineId, minutes })
    })
    return () => {
      isWanted = false
      stop()
    }
  }, [routineId])
  return usual?.routineId === routineId ? (usual?.minutes ?? null) : null
}
