import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { excerpt, within } from '@/core/cut-text'
import type { Answer } from '@/core/data/answer'
import { failureWords, type OwnWords } from '@/core/data/failure-words'
import type { Makes } from '@/core/data/form-draft'
import { pressEach } from '@/core/data/presses'
import { useCover, useDraft } from '@/core/data/use-draft'
import { tellMeasured } from '@/core/day/measured'
import { isoDay } from '@/core/days'
import type { HabitSource } from '@/features/circles/habit-rules'
import { type CircleTick, tellAndTick, tellTicked, tickFromLog, untickAll } from '@/features/circles/habit-ticks'
import { NOT_A_WORKOUT, WORKOUT_ROW } from '@/features/workouts/quick-log'
import { success, tap, warn } from '@/ui/haptics'
import { toast } from '@/ui/motion/toast'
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

/** What typed things are saved as, before their words and minutes. */
export const TYPED_FOOD = 'food:typed:'
export const TYPED_WORKOUT = 'typed:'
/** All that was typed into a box is sent by its next press. */
const boxOf = (key: string) => [TYPED_FOOD, TYPED_WORKOUT].find((box) => key.startsWith(box)) ?? key

/** What wasn't saved, with its name. Others have neither key nor name. */
type Problem = { key: string; name: string; text: string; at: number }

/** So long a problem stays while other things are pressed: nobody has read it sooner. */
const UNREAD_MS = 3000
const MOST_NAMED = 24

/** One sentence for all that wasn't saved: it names them, as something else may just have been. */
function wordsOf(problems: Problem[]): string | null {
  const { name, text } = problems.at(-1) ?? {}
  if (!name) return text ?? null
  const names = new Set(problems.flatMap((problem) => problem.name || []))
  return `${within(excerpt([...names].join(', '), MOST_NAMED) ?? '')}: ${text}`
}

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
  const problems = useRef<Problem[]>([])
  const [error, setError] = useState<string | null>(null)
  const put = (next: Problem[]) => {
    problems.current = next
    setError(wordsOf(next))
  }
  /** For the next press, of this key: what was read goes, and what that does anew. */
  const putAway = (key = '') =>
    put(problems.current.filter((one) => one.name && boxOf(one.key) !== boxOf(key) && Date.now() - one.at < UNREAD_MS))
  const tell = (saved: Saved) => setResult({ ...saved, at: Date.now() })
  /** What was said not to be saved shows among the day's things: only the answer had got lost. */
  const arrived = (typed: string) => {
    if (!open.current) return
    put(problems.current.filter(({ key }) => !key.startsWith(typed)))
    tell({ text: 'That was saved after all.', undo: null })
  }
  const food = useDraft(`wendlow:add:draft:food:${uid}`, NOTHING, 'food_logs', () => arrived(TYPED_FOOD))
  const workout = useDraft(`wendlow:add:draft:workout:${uid}`, NOTHING, WORKOUT_ROW, () => arrived(TYPED_WORKOUT))
  useCover(food, visible)
  useCover(workout, visible)
  const openAnew = useEffectEvent(putAway)
  useEffect(() => {
    open.current = visible
    if (visible) openAnew()
    return () => {
      open.current = false
    }
  }, [visible])

  const fail = (
    text: string,
    { key = '', name = '', undo }: { key?: string; name?: string; undo?: Saved['undo'] } = {},
  ) => {
    put([...problems.current, { key, name, text, at: Date.now() }])
    if (!open.current) toast.show({ text: wordsOf(problems.current) ?? text, undo: undo ?? undefined })
    warn()
  }

  const begin = (key: string) => {
    putAway(key)
    tap()
  }

  /**
   * Where it isn't saved somebody reads its name, and then `failed`, as `failureWords` takes it. Of several that were entered one
   * after another, the name is that of the one that failed.
   */
  const save = async (
    key: string,
    name: string | (() => string),
    write: Write,
    failed: OwnWords = NOT_A_WORKOUT,
  ): Promise<boolean> => {
    if (!uid || busy.includes(key)) return false
    begin(key)
    const day = isoDay(new Date())
    return run(key, async () => {
      const answer = await write()
      if (answer.state !== 'ready') {
        const called = typeof name === 'string' ? name : name()
        fail(open.current ? failureWords(answer, failed) : NOT_ADDED, { key, name: called })
        return false
      }
      const saved = answer.value
      const ruled = saved.sessionId ? await tellMeasured(uid) : 0
      success()
      if (open.current) tell({ ...saved, ruled: ruled > 0 })
      else {
        // This one takes the place of what the last one said.
        putAway(key)
        const text = [wordsOf(problems.current), saved.text, ruled > 0 && RULE_TICKED].filter(Boolean).join(' ')
        if (saved.source && saved.undo) {
          void tellAndTick(uid, { text, undo: saved.undo }, saved.source, day)
          return true
        }
        toast.show({ text, undo: saved.undo ?? undefined })
      }
      if (saved.source) {
        tickFromLog(uid, saved.source, day).then((made) => {
          // Two logs may have waited for the same question.
          const others = ({ habitId }: CircleTick) => !made.some((one) => one.habitId === habitId)
          if (open.current) setTicks((before) => [...before.filter(others), ...made])
          else tellTicked(uid, made)
        })
      }
      return true
    })
  }

  /** For a tap without words. `which` is what makes it this one, as `pressEach` takes it. */
  const press = (
    key: string,
    name: string,
    which: string,
    makes: Makes,
    write: (id: string, at: Date) => Promise<Answer<Saved>>,
    failed?: OwnWords,
  ): Promise<boolean> => {
    const at = new Date()
    const goOn = () => press(key, name, which, makes, write, failed)
    return save(key, name, () => pressEach(`${uid} ${which}`, makes, write, goOn, at), failed)
  }

  const undo = async () => {
    const takeBack = result?.undo
    if (!takeBack || busy.length > 0) return
    begin('undo')
    await run('undo', async () => {
      const undone = await takeBack()
      if (undone.state !== 'ready') {
        // With the sheet the way back would have gone.
        fail(failureWords(undone, NOT_UNDONE), { undo: takeBack })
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
    putAway,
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
      put([])
      if (busy.length === 0) setWeight('')
      void food.forget()
      void workout.forget()
    },
  }
}
