import { type Answer, failed } from '../answer'
import { inTime } from '../in-time'
import type { Stored } from './stored-words'

/** So often may another phone be faster than one write. */
const TRIES = 3

type Over<V> = {
  /** The version that the person has seen. Null: there was none. */
  over: V | null
  isKnown: (mark: string) => boolean
  /** What stands there by now. */
  read: () => Promise<Answer<V | null>>
}

const LOOK_MS = 4000

/** After an answer that got lost: nobody waits for long to hear what has become of a write. */
export const lookAgain = <T>(read: () => Promise<Answer<T>>): Promise<Answer<T>> =>
  inTime(read(), { ms: LOOK_MS }).catch(() => failed('offline'))

const isOffline = (answer: Answer<unknown>) => answer.state === 'failed' && answer.why === 'offline'
const isElse = (answer: Answer<unknown>) =>
  answer.state === 'failed' && (answer.why === 'taken' || answer.why === 'gone')

/**
 * Writes long words over what the person has seen, and over nothing else: the answer is "newer" where other words stand by
 * now. `write` matches the version by its `updated_at` and answers "gone", or "taken" for a first one, where it isn't there any
 * more. Unlike `writeOver` this reads nothing as long as all goes well, and knows versions by their marks: a long text goes
 * over the line once.
 */
export async function overKnown<V extends Stored, T>({
  over: seen,
  isKnown,
  read,
  write,
  mark,
  isWritten = () => true,
  toWritten,
  anew = true,
}: Over<V> & {
  write: (over: V | null) => Promise<Answer<T>>
  mark: string
  /** Whether words whose place was deleted meanwhile make a new one. Else that is "gone". */
  anew?: boolean
  /** With the same words: whether all that was sent beside them stands there, too. A mark doesn't tell of that. */
  isWritten?: (now: V) => boolean
  /** The stored version holds these words: only the answer got lost. */
  toWritten: (now: V) => T
}): Promise<Answer<T>> {
  let over = seen
  for (let tries = 1; ; tries += 1) {
    const answer = await write(over)
    const isUnsure = isOffline(answer)
    if (!isUnsure && !isElse(answer)) return answer
    const now = await (isUnsure ? lookAgain(read) : read())
    if (now.state !== 'ready') return isUnsure ? answer : now
    if (isUnsure && now.value?.mark === mark && isWritten(now.value))
      return { state: 'ready', value: toWritten(now.value) }
    if (now.value && !isKnown(now.value.mark)) return failed('newer')
    if (!now.value && over && !anew) return failed('gone')
    if (tries === TRIES) return answer
    over = now.value
  }
}

/**
 * Deletes what the person has seen. "newer": it holds other words by now, and stays. What is gone already counts as deleted.
 * "offline": no answer came, and nobody can look.
 */
export async function deleteKnown<V extends Stored>({
  over: seen,
  isKnown,
  read,
  remove,
}: Over<V> & {
  /** Answers whether this version went. */
  remove: (over: V | null) => Promise<Answer<boolean>>
}): Promise<Answer<true>> {
  let over = seen
  for (let tries = 0; tries < TRIES; tries += 1) {
    const answer = await remove(over)
    const isUnsure = isOffline(answer)
    if (answer.state !== 'ready' && !isUnsure) return answer
    if (answer.state === 'ready' && answer.value) return { state: 'ready', value: true }
    const now = await (isUnsure ? lookAgain(read) : read())
    if (now.state !== 'ready') return isUnsure ? failed('offline') : failed('refused')
    if (!now.value) return { state: 'ready', value: true }
    if (isUnsure) return failed('refused')
    if (!isKnown(now.value.mark)) return failed('newer')
    over = now.value
  }
  return failed('newer')
}
