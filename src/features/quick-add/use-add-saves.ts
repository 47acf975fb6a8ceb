import { useEffect, useRef, useState } from 'react'
import type { Answer } from '@/core/data/answer'
import { failureWords, type OwnWords } from '@/core/data/failure-words'
import type { Makes } from '@/core/data/form-draft'
import { pressOnce } from '@/core/data/presses'
import { useCover, useDraft } from '@/core/data/use-draft'
import { tellMeasured } from '@/core/day/measured'
import type { HabitSource } from '@/features/circles/habit-rules'
import { type CircleTick, tellTicked, tickFromLog, untickAll } from '@/features/circles/habit-ticks'
import { NOT_A_WORKOUT, WORKOUT_ROW } from '@/features/workouts/quick-log'
import { success, tap, warn } from '@/ui/haptics'
import { type ToastOptions, toast } from '@/ui/motion/toast'
import { useInTurn } from './use-in-turn'

/** What a save did, in a sentence, and how it is taken back. */
export type Saved = {
  text: string
  undo: (() => Promise<Answer<unknown>>) | null
  /** Of an activity, which may tick habits and be asked how it felt. */
  sessionId?: string
  /** The circles' habits that it counts for. */
  source?: HabitSource
  /** It has ticked a habit by somebody's own rule. */
  ruled?: boolean
}

type Write = () => Promise<Answer<Saved>>

export type AddSaves = ReturnType<typeof useAddSaves>

export const RULE_TICKED = 'Your rule ticked a habit for today; undo it on the habit if that is wrong.'

const NOT_ADDED = 'Not added to today. Check your connection and try again.'
const NOT_UNDONE = 'Could not undo it. Check your connection and try again.'
const NOTHING = { text: '' }

/**
 * One save or undo after another. The sheet may be closed meanwhile: a toast then says what became of it, and the words of one
 * that failed are there at the next opening.
 */
export function useAddSaves(uid: string, visible: boolean) {
  const { busy, run } = useInTurn()
  const open = useRef(visible)
  const [weight, setWeight] = useState('')
  const [result, setResult] = useState<(Saved & { at: number }) | null>(null)
  const [ticks, setTicks] = useState<CircleTick[]>([])
  const [error, setError] = useState<string | null>(null)
  const tell = (saved: Saved) => setResult({ ...saved, at: Date.now() })
  /** What was said not to be saved shows among the day's things: only the answer had got lost. */
  const arrived = () => {
    if (!open.current) return
    setError(null)
    tell({ text: 'That was saved after all.', undo: null })
  }
  const food = useDraft(`wendlow:add:draft:food:${uid}`, NOTHING, 'food_logs', arrived)
  const workout = useDraft(`wendlow:add:draft:workout:${uid}`, NOTHING, WORKOUT_ROW, arrived)
  useCover(food, visible)
  useCover(workout, visible)
  useEffect(() => {
    open.current = visible
    return () => {
      open.current = false
    }
  }, [visible])

  const fail = (problem: string, whenClosed: ToastOptions = { text: problem }) => {
    if (open.current) setError(problem)
    else toast.show(whenClosed)
    warn()
  }

  const begin = () => {
    setError(null)
    tap()
  }

  /** `failed` is what somebody reads where it isn't saved, as `failureWords` takes it. */
  const save = async (key: string, write: Write, failed: OwnWords = NOT_A_WORKOUT): Promise<boolean> => {
    if (!uid || busy.includes(key)) return false
    begin()
    return run(key, async () => {
      const answer = await write()
      if (answer.state !== 'ready') {
        fail(failureWords(answer, failed), { text: NOT_ADDED })
        return false
      }
      const saved = answer.value
      const ruled = saved.sessionId ? await tellMeasured(uid) : 0
      success()
      if (open.current) tell({ ...saved, ruled: ruled > 0 })
      else toast.show({ text: ruled > 0 ? `${saved.text} ${RULE_TICKED}` : saved.text, undo: saved.undo ?? undefined })
      if (saved.source) {
        tickFromLog(uid, saved.source).then((made) => {
          if (open.current) setTicks((before) => [...before, ...made])
          else tellTicked(uid, made)
        })
      }
      return true
    })
  }

  /** For a tap without words. `name` is what makes it this one, as `pressOnce` takes it. */
  const press = (
    key: string,
    name: string,
    makes: Makes,
    write: (id: string, at: Date) => Promise<Answer<Saved>>,
    failed?: OwnWords,
  ): Promise<boolean> => {
    const at = new Date()
    const goOn = () => press(key, name, makes, write, failed)
    return save(key, () => pressOnce(`${uid} ${name}`, makes, write, goOn, at), failed)
  }

  const undo = async () => {
    const takeBack = result?.undo
    if (!takeBack || busy.length > 0) return
    begin()
    await run('undo', async () => {
      const undone = await takeBack()
      if (undone.state !== 'ready') {
        const text = failureWords(undone, NOT_UNDONE)
        // With the sheet the way back would have gone.
        fail(text, { text, undo: takeBack })
        return false
      }
      tap()
      if (open.current) tell({ text: 'Taken back.', undo: null })
      else toast.show({ text: 'Taken back.' })
      return true
    })
  }

  const undoTicks = async () => {
    const taken = ticks
    setTicks([])
    try {
      await untickAll(uid, taken)
      tap()
    } catch {
      setTicks((since) => [...taken, ...since])
      fail("Couldn't take the circle tick back. Try again.")
    }
  }

  return {
    /** The keys of all that is on its way. */
    busy,
    result,
    ticks,
    error,
    setError,
    fail,
    save,
    press,
    undo,
    undoTicks,
    /** The words in the sheet's boxes. */
    food,
    workout,
    weight,
    setWeight,
    /** Forgets what was shown, and the words that were never sent. */
    clear: () => {
      setResult(null)
      setTicks([])
      setError(null)
      if (busy.length === 0) setWeight('')
      void food.forget()
      void workout.forget()
    },
  }
}
