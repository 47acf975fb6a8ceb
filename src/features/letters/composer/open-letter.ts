import { onAppState } from '@/platform/app-state'
import { draftHasWords } from '../letter-drafts'
import type { LetterLook } from '../letter-looks'

type Words = LetterLook & { subject: string; body: string }
export type Kept = 'saved' | 'full' | 'failed'

/** Where the letter lies on the phone until it is posted. */
export type Shelf<T> = { keep: (letter: T) => Promise<Kept>; forget: () => Promise<unknown> }

/** No change is on the screen alone for longer. */
const AFTER_MS = 600

/**
 * A letter while it is written. It holds its words itself, so that no key draws the page anew, and another letter that is
 * opened meanwhile can't touch them.
 */
export function openLetter<T extends Words>(first: T, shelf: Shelf<T>) {
  const listeners = new Set<() => void>()
  let letter = first
  /** How the last try to keep it ended. */
  let kept: Kept | null = null
  let stored: T | null = null
  let isOver = false
  let timer: ReturnType<typeof setTimeout> | undefined
  let posting: Promise<unknown> = Promise.resolve()

  const tell = () => {
    for (const listener of listeners) listener()
  }

  async function keep(): Promise<void> {
    clearTimeout(timer)
    timer = undefined
    const now = letter
    if (isOver || now === stored || !draftHasWords(now)) return
    kept = await shelf.keep(now)
    if (kept === 'saved') stored = now
    tell()
  }

  /** Nothing writes it to the phone any more. */
  async function end() {
    isOver = true
    clearTimeout(timer)
    await shelf.forget()
  }

  return {
    letter: () => letter,
    kept: () => kept,
    subscribe(listener: () => void) {
      listeners.add(listener)
      return () => void listeners.delete(listener)
    },
    change(part: Partial<T>) {
      letter = { ...letter, ...part }
      timer ??= setTimeout(keep, AFTER_MS)
      tell()
    },
    keep,
    /** Keeps it also where the app is left, as long as its page is open. */
    watch() {
      timer ??= setTimeout(keep, AFTER_MS)
      const stop = onAppState((state) => state === 'background' && void keep())
      return () => {
        stop()
        void keep()
      }
    },
    /** Posts it with a copy on the phone, which goes once `post` says that it is on its way. */
    async post<A extends { state: string }>(post: (letter: T) => Promise<A>): Promise<A> {
      const sent = (async () => {
        await keep()
        const answer = await post(letter)
        if (answer.state === 'ready') await end()
        return answer
      })()
      posting = sent.catch(() => {})
      return sent
    },
    /** What there is of it, once nothing is in danger any more: null when the phone couldn't keep it. */
    async close(): Promise<'posted' | 'kept' | 'empty' | null> {
      await posting
      if (isOver) return 'posted'
      if (!draftHasWords(letter)) {
        await end()
        return 'empty'
      }
      await keep()
      return letter === stored ? 'kept' : null
    },
  }
}

export type OpenLetter<T extends Words = Words> = ReturnType<typeof openLetter<T>>
