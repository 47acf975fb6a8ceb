import type { Answer } from '@/core/data/answer'
import { failureWords, type OwnWords } from '@/core/data/failure-words'
import { communityProblem } from '../safety/community-words'

/** A write in a community, for `useAction`: a refusal becomes the sentence of the community's own word for it. */
export async function told<T>(write: Promise<Answer<T>>, otherwise: OwnWords): Promise<Answer<T> | string> {
  const answer = await write
  return answer.state === 'failed' ? communityProblem(answer, failureWords(answer, otherwise)) : answer
}

/** The same for a press that shows its sentence by itself; null once it is stored. */
export async function problemOf(write: Promise<Answer<unknown>>, otherwise: OwnWords): Promise<string | null> {
  const answer = await write
  if (answer.state === 'ready') return null
  const words = failureWords(answer, otherwise)
  return answer.state === 'failed' ? communityProblem(answer, words) : words
}
