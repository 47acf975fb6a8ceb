import { type Answer, isShutOut } from '@/core/data/answer'
import { changed } from '@/core/data/changed'
import { failureWords } from '@/core/data/failure-words'

export type Saved = { ok: true } | { ok: false; message: string }

/** Whoever is shut out may have been removed while the page was open: it loads again, and says so by itself. */
export function noticing<A extends Answer<unknown>>(answer: A): A {
  if (isShutOut(answer)) changed('circle_members')
  return answer
}

/** What a write in a circle came to, in words. `refusals` says what the server's other words mean, tested in their order. */
export function saved(answer: Answer<unknown>, otherwise: string, refusals: Record<string, string> = {}): Saved {
  if (answer.state === 'ready') return { ok: true }
  return { ok: false, message: failureWords(noticing(answer), { ...refusals, otherwise }) }
}
