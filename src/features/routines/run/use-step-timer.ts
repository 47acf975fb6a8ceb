import { useIsFocused } from 'expo-router'
import { useEffect, useRef, useState } from 'react'
import { onAppState } from '@/platform/app-state'
import { type Chime, openChime } from '@/platform/sound'
import { success, tap } from '@/ui/haptics'
import { cancelStepTimer, scheduleStepTimer } from '../notices'
import type { RoutineStep } from '../routine-rules'

const TICK_MS = 250
/** Whoever comes back long after the end needs no sound any more. */
const CHIME_WITHIN_MS = 3000

/** The screen's one timer. It goes with the screen. */
type RunTimer = {
  stepId: string
  /** Whole seconds still to run. */
  left: number
  /** Null while it stands still. */
  endsAt: number | null
}

const leftAt = (endsAt: number) => Math.max(0, Math.ceil((endsAt - Date.now()) / 1000))

/** A phone without sound times the step all the same. */
function tryTo(work: () => void) {
  try {
    work()
  } catch {}
}

type Options = { routine: { id: string; name: string }; step: RoutineStep | null; chime: boolean }

/** Times the step that is next. Nothing moves on by itself: at the end the person ticks when they are ready. */
export function useStepTimer({ routine, step, chime }: Options) {
  const inView = useIsFocused()
  const [timer, setTimer] = useState<RunTimer | null>(null)
  // One whose step was answered is hidden, and goes on when the answer is taken back.
  const shown = timer && timer.stepId === step?.id ? timer : null
  const endsAt = shown?.endsAt ?? null
  const isUp = shown?.left === 0

  const bell = useRef<Chime | null>(null)
  useEffect(() => {
    if (!chime) return
    tryTo(() => {
      bell.current = openChime()
    })
    return () => {
      tryTo(() => bell.current?.close())
      bell.current = null
    }
  }, [chime])

  const isSeen = useRef({ screen: inView, app: true })
  useEffect(() => {
    isSeen.current.screen = inView
  }, [inView])
  useEffect(
    () =>
      onAppState((state) => {
        isSeen.current.app = state === 'active'
      }),
    [],
  )

  useEffect(() => {
    if (endsAt === null) return
    const ticks = setInterval(() => {
      const left = leftAt(endsAt)
      setTimer((now) => (now?.endsAt === endsAt ? { ...now, left, endsAt: left > 0 ? endsAt : null } : now))
      if (left > 0) return
      clearInterval(ticks)
      success()
      const { screen, app } = isSeen.current
      if (screen && app && Date.now() - endsAt < CHIME_WITHIN_MS) bell.current?.ring()
    }, TICK_MS)
    return () => clearInterval(ticks)
  }, [endsAt])

  // Whoever has put the phone down, or is in another app, hears of the end by a notification.
  const [routineId, routineName, stepTitle] = [routine.id, routine.name, step?.title ?? '']
  useEffect(() => {
    if (!inView || endsAt === null) return
    void scheduleStepTimer({ routineId, routineName, stepTitle, endsAt })
    const nearEnd = setTimeout(() => isSeen.current.app && void cancelStepTimer(), endsAt - Date.now() - 1000)
    return () => {
      clearTimeout(nearEnd)
      if (Date.now() < endsAt) void cancelStepTimer()
    }
  }, [inView, endsAt, routineId, routineName, stepTitle])
  useEffect(() => {
    if (!isUp) return
    if (isSeen.current.app) void cancelStepTimer()
    return onAppState((state) => state === 'active' && void cancelStepTimer())
  }, [isUp])
  useEffect(() => () => void cancelStepTimer(), [])

  return {
    timer: shown,
    start: () => {
      if (!step?.minutes) return
      tap()
      const left = step.minutes * 60
      setTimer({ stepId: step.id, left, endsAt: Date.now() + left * 1000 })
    },
    pauseOrResume: () => {
      tap()
      const now = Date.now()
      setTimer((timer) => {
        if (!timer) return null
        if (timer.endsAt !== null) return { ...timer, left: leftAt(timer.endsAt), endsAt: null }
        return timer.left > 0 ? { ...timer, endsAt: now + timer.left * 1000 } : timer
      })
    },
    reset: () => {
      tap()
      setTimer(null)
    },
  }
}

export type StepTimer = ReturnType<typeof useStepTimer>
