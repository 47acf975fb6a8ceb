import { type Kept, openWords, type Shelf } from '@/core/data/long-words/words-editor'
import { onAppState } from '@/platform/app-state'
import { draftHasWords } from '../letter-drafts'
import type { LetterLook } from '../letter-looks'

type Words = LetterLook & { subject: string; body: string }

const KEEP_MS = 600

/**
 * A letter while it is written. It holds its words itself, so that no key draws the page anew, and another letter that is
 * opened meanwhile can't touch them. It lies on a shelf of the phone until it is posted. The subject that was `given` to it, as
 * that of an answer, is no word of the person's own.
 */
export function openLetter<T extends Words>(first: T, shelf: Shelf<T>, given = '') {
  type State = { letter: T; kept: Kept | null }
  const hasWords = ({ subject, body }: T) => draftHasWords({ subject: subject === given ? '' : subject, body })
  const words = openWords<T, State, T>({
    words: first,
    state: { letter: first, kept: null },
    drawn: (letter, kept) => ({ letter, kept }),
    draftOf: (letter) => (hasWords(letter) ? letter : undefined),
    shelf,
    keepMs: KEEP_MS,
    isNew: true,
  })
  let posting: Promise<unknown> = Promise.resolve()

  return {
    letter: words.words,
    kept: () => words.state().kept,
    subscribe: words.subscribe,
    change: (part: Partial<T>) => words.change(part),
    keep: () => words.keep(),
    /** Keeps it also where the app is left, as long as its page is open. */
    watch() {
      const timer = setTimeout(() => void words.keep(), KEEP_MS)
      const stop = onAppState((state) => state === 'background' && void words.keep())
      return () => {
        clearTimeout(timer)
        stop()
        void words.keep()
      }
    },
    /** Posts it with a copy on the phone, which goes once `post` says that it is on its way. */
    async post<A extends { state: string }>(post: (letter: T) => Promise<A>): Promise<A> {
      const sent = words.inTurn(async () => {
        await words.keep()
        const answer = await post(words.words())
        if (answer.state === 'ready') await words.end()
        return answer
      })
      posting = sent.catch(() => {})
      return sent
    },
    /** What there is of it, once nothing is in danger any more: null when the phone couldn't keep it. */
    async close(): Promise<'posted' | 'kept' | 'empty' | null> {
      await posting
      if (words.isOver()) return 'posted'
      if (!hasWords(words.words())) {
        await words.end()
        return 'empty'
      }
      return (await words.keep()) && !words.isNewer() ? 'kept' : null
    },
  }
}

export type OpenLetter<T extends Words = Words> = ReturnType<typeof openLetter<T>>
