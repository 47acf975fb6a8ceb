import type { Answer } from '@/core/data/answer'
import { failureWords, type OwnWords } from '@/core/data/failure-words'
import { communityProblem } from '../safety/community-words'

/** A write in a community, for `useAction`: a refusal becomes the sentence of the community's own word for it. */
export async function told<T>(write: Promise<Answer<T>>, otherwise: OwnWords): Promise<Answer<T> | string> {
  const answer = await write
  return answer.state === 'failed' ? communityProblem(answer, failureWords(answer, otherwise)) : answer
}
