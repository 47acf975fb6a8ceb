import type { Answer } from '@/core/data/answer'
import { failureWords, type OwnWords } from '@/core/data/failure-words'

/** How older stores say it, until they answer `Answer`. A text is the sentence of a failure. */
export type OlderOutcome = null | boolean | string | { ok: boolean; message?: string } | { state: string }

const NOT_SAVED = 'Not saved. Check your connection and try again.'

/** The sentence of a write that failed; null when it was done. */
export function problemOf(outcome: Answer<unknown> | OlderOutcome, own?: OwnWords): string | null {
  if (typeof outcome === 'string') return outcome
  const otherwise = (typeof own === 'string' ? own : own?.otherwise) ?? NOT_SAVED
  if (outcome === false) return otherwise
  if (typeof outcome !== 'object' || outcome === null) return null
  if ('ok' in outcome) return outcome.ok ? null : (outcome.message ?? otherwise)
  if (outcome.state === 'ready') return null
  return 'why' in outcome || outcome.state === 'missing' ? failureWords(outcome as never, own) : otherwise
}
