import { pauseWords } from '@/core/data/pause-words'
import type { JoinOutcome } from '../joining-store'

const GONE = {
  invite: 'That invitation is no longer open.',
  code: "That code didn't match a running team goal. Check it and try again.",
}

/** Why somebody didn't get into a goal; empty when they did. */
export function joinError(outcome: JoinOutcome, by: keyof typeof GONE): string {
  if (outcome.ok) return ''
  if (outcome.reason === 'full') return 'That team goal is full.'
  if (outcome.reason === 'gone') return GONE[by]
  const paused = pauseWords(outcome)
  if (paused) return paused
  if (outcome.message?.includes('too many attempts')) return 'Too many tries for now. Wait a little and try again.'
  return "Couldn't join right now. Check your connection and try again."
}
