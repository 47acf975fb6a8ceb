import { useIsFocused } from 'expo-router'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { oneAtATime } from '@/core/data/one-at-a-time'
import { useToday } from '@/core/day/use-today'
import { tickAndTell } from '@/features/circles/habit-ticks'
import { onAppState } from '@/platform/app-state'
import { type LibraryItem, progressOf } from '../item-rules'
import { changeProgress } from '../items-store'
import { markProgress } from '../moments-store'
import { pressWords } from '../save-words'
import { progressUnit } from '../shelf-names'
import type { ItemPage } from './use-item'

const PAUSE_MS = 600
/** Asked at the same moment, two ticks of one habit would ask the person twice. */
const inTurn = oneAtATime()

/**
 * How far in somebody is. Taps show at once and are saved together when they stop, or when the page or the app is left.
 */
export function useProgress({ uid, stored, write }: ItemPage, item: LibraryItem) {
  const today = useToday()
  const inView = useIsFocused()
  /** How far taps have gone that aren't on their way yet: they lie over what was loaded, also when that is newer now. */
  const [tapped, setTapped] = useState(0)
  /** What was sent without an answer since: it may stand there. */
  const tried = useRef<number[]>([])
  const stepped = (by: number) => progressOf((item.progress ?? 0) + by)
  const shown = stepped(tapped)

  /** What is typed holds as it is; steps go on from wherever another phone has got to. */
  const save = async (now: number, isTyped = true) => {
    const before = stored?.progress ?? null
    setTapped(0)
    if (now === item.progress) return true
    const seen = [item.progress, ...tried.current]
    tried.current.push(now)
    let stands = now
    const send = async () => {
      const answer = await changeProgress(item.id, now, isTyped ? null : seen)
      if (answer.state === 'ready') {
        tried.current = []
        stands = answer.value.progress ?? 0
      }
      return answer
    }
    const failed = pressWords('Could not save how far in you are. Try again.')
    const saved = await write((shown) => ({ ...shown, progress: stands }), send, failed)
    if (!saved || stands <= (before ?? 0)) return saved
    void markProgress(uid, item, { before, now: stands, today })
    if (progressUnit(item.niche)?.one === 'page') void inTurn(() => tickAndTell(uid, 'reading', today))
    return true
  }

  const send = useEffectEvent(() => {
    if (tapped !== 0) void save(shown, false)
  })
  useEffect(() => {
    if (tapped === 0) return
    const timer = setTimeout(() => send(), PAUSE_MS)
    return () => clearTimeout(timer)
  }, [tapped])
  useEffect(() => {
    if (!inView) send()
  }, [inView])
  useEffect(() => {
    const stop = onAppState((state) => state === 'background' && send())
    return () => {
      stop()
      send()
    }
  }, [])

  return {
    value: shown,
    step: (by: 1 | -1) => setTapped((now) => stepped(now + by) - (item.progress ?? 0)),
    save,
  }
}
