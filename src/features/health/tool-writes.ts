import { type Answer, ask, type Response } from '@/core/data/answer'

/** The sentence of every health write that failed. */
export const TOOL_FAILED = 'Not saved. Check your connection and try again.'

/** Whether only the answer to a tap got lost: what it was to begin has begun, or what it was to end has ended. */
export const hasArrived = (
  { error, errorAt }: { error: string | null; errorAt: string | null },
  [begin, end]: [begin: string, end: string],
  isOpen: boolean,
): boolean => error === TOOL_FAILED && errorAt === (isOpen ? begin : end)

/** Leaves one line in the log of an answer that failed, and passes it on. */
export function logged<T>(action: string, answer: Answer<T>): Answer<T> {
  if (answer.state === 'failed' && answer.why !== 'taken') console.info(`[tools] ${action} failed`, answer.message)
  return answer
}

/** Runs a write, or a read that a write needs. */
export const write = async <T>(action: string, work: () => Response<T>): Promise<Answer<T>> =>
  logged(action, await ask(work()))
