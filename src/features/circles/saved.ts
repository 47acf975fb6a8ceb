import type { Answer } from '@/core/data/answer'
import { failureWords } from '@/core/data/failure-words'

export type Saved = { ok: true } | { ok: false; message: string }

/** What a write in a circle came to, in words. `refusals` says what the server's other words mean, tested in their order. */
export const saved = (answer: Answer<unknown>, otherwise: string, refusals: Record<string, string> = {}): Saved =>
  answer.state === 'ready' ? { ok: true } : { ok: false, message: failureWords(answer, { ...refusals, otherwise }) }
