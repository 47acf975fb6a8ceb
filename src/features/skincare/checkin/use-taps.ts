import { useState, useSyncExternalStore } from 'react'
import type { Answer } from '@/core/data/answer'
import { failureWords } from '@/core/data/failure-words'
import { oneAtATime } from '@/core/data/one-at-a-time'
import { heldWhile, useHeld } from '@/core/data/use-held'
import { success, warn } from '@/ui/haptics'
import { useLeftNote } from '@/ui/screen-kit'
import { saveFeel, saveWords } from '../checkins-store'
import type { SkinCheckin } from '../records'

export type Around = 'tags' | 'factors'
type Wanted = Partial<Pick<SkinCheckin, 'feel' | Around>>

const NONE: Wanted = {}

/** What wasn't saved: a word, or a face, which has none. */
type Problem = { word: string; text: string }

/** Names the words that weren't saved: others may have been since. */
function wordsOf(problems: readonly Problem[]): string | null {
  const last = problems.at(-1)
  if (!last?.word) return last?.text ?? null
  return `${problems.flatMap(({ word }) => word || []).join(', ')}: ${last.text}`
}

/** The taps that aren't stored yet: whoever leaves and comes back finds them, and taps after them. */
function openTaps() {
  let shown = { day: '', wanted: NONE }
  const listeners = new Set<() => void>()
  return {
    inTurn: oneAtATime(),
    shown: () => shown,
    show(day: string, wanted: Wanted) {
      shown = { day, wanted }
      for (const listener of listeners) listener()
    },
    subscribe(listener: () => void) {
      listeners.add(listener)
      return () => void listeners.delete(listener)
    },
  }
}

/**
 * What was tapped and isn't stored yet. It shows at once, is sent one tap after another, and goes back where that fails.
 * Each write holds only what was tapped: the rest of the day may be newer on another phone.
 */
export function useTaps(uid: string, today: string, put: (stored: SkinCheckin) => void) {
  const key = `skin taps ${uid}`
  const taps = useHeld(key, openTaps)
  const { inTurn, show } = taps
  const shown = useSyncExternalStore(taps.subscribe, taps.shown, taps.shown)
  const noteIfLeft = useLeftNote()
  const [problems, setProblems] = useState<readonly Problem[]>([])

  const wantedOn = (day: string) => (taps.shown().day === day ? taps.shown().wanted : NONE)

  async function send<K extends keyof Wanted>(
    day: string,
    part: K,
    value: Wanted[K],
    seen: Wanted,
    word: string,
  ): Promise<boolean> {
    const isNewest = () => wantedOn(day)[part] === value
    // A later face has said it anew, and is sent; each word is a change of its own.
    if (part === 'feel' && !isNewest()) return true
    const saved: Answer<SkinCheckin> =
      part === 'feel' ? await saveFeel(uid, day, Number(value)) : await saveWords(uid, day, { [part]: value }, seen)
    if (saved.state === 'ready') put(saved.value)
    if (isNewest()) show(day, { ...wantedOn(day), [part]: undefined })
    if (saved.state === 'ready') return true
    warn()
    const text = failureWords(saved, { otherwise: 'Not saved. Try again.', gone: 'Not saved. Try again.' })
    noteIfLeft(`${word || 'Skin check-in'}: ${text}`)
    setProblems((all) => [...all.filter((one) => one.word !== word), { word, text }])
    return false
  }

  return {
    /** Lies over what is stored. */
    wanted: shown.day === today ? shown.wanted : NONE,
    error: wordsOf(problems),
    clear: () => setProblems([]),
    inTurn,
    /** `seen` is what the tap has changed, and `word` the one that it was on. Answers whether it was saved. */
    async tap<K extends keyof Wanted>(part: K, value: Wanted[K], seen: Wanted, word = ''): Promise<boolean> {
      setProblems((all) => all.filter((one) => one.word && one.word !== word))
      show(today, { ...wantedOn(today), [part]: value })
      const done = await heldWhile(key, taps, () => inTurn(() => send(today, part, value, seen, word)))
      if (done && part === 'feel') success()
      return done
    },
  }
}
