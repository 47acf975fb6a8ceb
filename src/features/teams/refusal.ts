import { type Answer, isShutOut } from '@/core/data/answer'
import { changed } from '@/core/data/changed'
import { failureWords } from '@/core/data/failure-words'

export const NOT_SAVED = 'Not saved. Check your connection and try again.'

/**
 * What to say of a write that failed: true when it didn't. Whoever is shut out may have been taken out of the goal while its
 * page was open: it loads again, and says so by itself.
 */
export function outcomeOf(answer: Answer<unknown>, otherwise: string): true | string {
  if (isShutOut(answer)) changed('team_members')
  return answer.state === 'ready' || failureWords(answer, otherwise)
}
