import { useEffect, useRef, useState } from 'react'
import { QUICK_FAILED, UNDO_FAILED } from '@/core/data/quick-writes'
import { type IdFor, makeTries } from '@/core/data/tries'
import { tellMeasured } from '@/core/day/measured'
import { uuidv4 } from '@/core/ids'
import type { HabitSource } from '@/features/circles/habit-rules'
import { type CircleTick, tellTicked, tickFromLog, untickAll } from '@/features/circles/habit-ticks'
import { success, tap, warn } from '@/ui/haptics'
import { type ToastOptions, toast } from '@/ui/motion/toast'

type Problem = string | null

/** What a save did, in a sentence, and how it is taken back. */
export type Saved = {
  text: string
  undo: (() => Promise<Problem>) | null
  /** Of an activity, which may tick habits and be asked how it felt. */
  sessionId?: string
  /** The circles' habits that it counts for. */
  source?: HabitSource
}

export type Write = (idFor: IdFor, at: Date) => Promise<Saved | { error: string }>

export type AddSaves = ReturnType<typeof useAddSaves>

const RULE_TICKED = ' Your rule ticked a habit for today; undo it on the habit if that is wrong.'

const NOT_ADDED = 'Not added to today. Check your connection and try again.'
const NOTHING_TYPED = { food: '', workout: '', weight: '' }

/**
 * One save or undo at a time. A save that is tried again sends the same rows, and so writes them once. The sheet may be
 * closed meanwhile: a toast then says what became of it, and the words of one that failed are there at the next opening.
 */
export function useAddSaves(uid: string, visible: boolean) {
  const [tries] = useState(() => makeTries(uuidv4))
  const [busy, setBusy] = useState<string | null>(null)
  const [result, setResult] = useState<Saved | null>(null)
  const [ticks, setTicks] = useState<CircleTick[]>([])
  const [error, setError] = useState<Problem>(null)
  const [typed, setTyped] = useState(NOTHING_TYPED)
  const running = useRef(false)
  const open = useRef(visible)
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

  const begin = (key: string) => {
    if (running.current || !uid) return false
    running.current = true
    setBusy(key)
    setError(null)
    return true
  }
  const end = () => {
    running.current = false
    setBusy(null)
  }

  const save = async (key: string, write: Write): Promise<boolean> => {
    if (!begin(key)) return false
    tap()
    const at = new Date()
    const saved = await write(tries.begin(key, at.getTime()), at).catch(() => ({ error: QUICK_FAILED }))
    if ('error' in saved) {
      end()
      fail(saved.error, { text: NOT_ADDED })
      return false
    }
    const ruled = saved.sessionId ? await tellMeasured(uid) : 0
    end()
    tries.done(key)
    success()
    const text = ruled > 0 ? saved.text + RULE_TICKED : saved.text
    if (open.current) setResult({ ...saved, text })
    else toast.show({ text, undo: saved.undo ? () => takeBack(saved) : undefined })
    if (saved.source) {
      tickFromLog(uid, saved.source).then((made) => {
        if (open.current) setTicks((before) => [...before, ...made])
        else tellTicked(uid, made)
      })
    }
    return true
  }

  /** For a toast, which says itself that it failed. */
  const takeBack = async ({ undo }: Saved) => {
    const problem = await undo?.()
    if (problem) throw new Error(problem)
  }

  const undo = async () => {
    if (!result?.undo || !begin('undo')) return
    const problem = await result.undo().catch(() => UNDO_FAILED)
    end()
    if (problem) {
      // With the sheet the way back would have gone.
      fail(problem, { text: problem, undo: () => takeBack(result) })
      return
    }
    tap()
    if (open.current) setResult({ text: 'Taken back.', undo: null })
    else toast.show({ text: 'Taken back.' })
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
    busy,
    result,
    ticks,
    error,
    setError,
    fail,
    save,
    undo,
    undoTicks,
    /** The words in the sheet's boxes. */
    typed,
    type: (box: keyof typeof NOTHING_TYPED, text: string) => setTyped((now) => ({ ...now, [box]: text })),
    /** Forgets what was shown, and the words that aren't being saved. */
    clear: () => {
      setResult(null)
      setTicks([])
      setError(null)
      if (!running.current) setTyped(NOTHING_TYPED)
    },
  }
}
