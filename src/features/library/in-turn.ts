import { oneAtATime } from '@/core/data/one-at-a-time'

const queues = new Map<string, ReturnType<typeof oneAtATime>>()

/** Lets the writes about one thing follow each other, or a quick second one arrives before the first. */
export function inTurnOf<T>(itemId: string, step: () => Promise<T>): Promise<T> {
  const queue = queues.get(itemId) ?? oneAtATime()
  queues.set(itemId, queue)
  return queue(step)
}
