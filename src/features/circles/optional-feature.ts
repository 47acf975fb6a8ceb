import { type Answer, ask, type Response } from '@/core/data/answer'
import { noteMissing } from '@/core/data/missing'

/**
 * Loads what a server may not have. Until it has answered once while the app runs, a failure hides the feature like a server
 * without it; afterwards it is a failure that can be tried again.
 */
export function optionalFeature(name: string) {
  let seen = false
  return async <T>(request: Response<T>): Promise<Answer<T>> => {
    const answer = await ask(request)
    if (answer.state === 'ready') seen = true
    if (answer.state === 'missing') noteMissing(name)
    return answer.state === 'failed' && !seen ? { state: 'missing' } : answer
  }
}
