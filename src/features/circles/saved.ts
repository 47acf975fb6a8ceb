import type { Answer } from '@/core/data/answer'
import { pauseWords } from '@/core/data/pause-words'

export type Saved = { ok: true } | { ok: false; message: string }

/**
 * What a write in a circle came to, in words. Whoever is in a pause reads that first. `refusals` says what the server's other
 * words mean, tested in their order without regard to case.
 */
export function saved(answer: Answer<unknown>, otherwise: string, refusals: Record<string, string> = {}): Saved {
  if (answer.state === 'ready') return { ok: true }
  const message = answer.state === 'failed' ? answer.message : ''
  const word = Object.keys(refusals).find((one) => message.toLowerCase().includes(one))
  return { ok: false, message: pauseWords({ message }) ?? ((word && refusals[word]) || otherwise) }
}
