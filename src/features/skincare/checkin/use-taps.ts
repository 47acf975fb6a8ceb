import { useRef, useState } from 'react'
import type { Answer } from '@/core/data/answer'
import { failureWords } from '@/core/data/failure-words'
import { oneAtATime } from '@/core/data/one-at-a-time'
import { success, warn } from '@/ui/haptics'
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

/**
 * What was tapped and isn't stored yet. It shows at once, is sent one tap after another, and goes back where that fails.
 * Each write holds only what was tapped: the rest of the day may be newer on another phone.
 */
export function useTaps(uid: string, today: string, put: (stored: SkinCheckin) => void) {
  const [inTurn] = useState(oneAtATime)
  const [shown, setShown] = useState({ day: today, wanted: NONE })
  const newest = useRef(shown)
  const [problems, setProblems] = useState<readonly Problem[]>([])

  const show = (day: string, wanted: Wanted) => {
    newest.current = { day, wanted }
    setShown(newest.current)
  }
  const wantedOn = (day: string) => (newest.current.day === day ? newest.current.wanted : NONE)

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
      const done = await inTurn(() => send(today, part, value, seen, word))
      if (done && part === 'feel') success()
      return done
    },
  }
}
