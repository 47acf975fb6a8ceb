import { toast } from '@/ui/motion/toast'
import { settleDeletions } from './deletion-store'

const running = new Map<string, Promise<boolean>>()

/** Leaves nothing on this phone of an account that is gone, says so, and answers whether there was one. */
export function finishDeletions(userId: string): Promise<boolean> {
  const work = running.get(userId) ?? finish(userId).finally(() => running.delete(userId))
  running.set(userId, work)
  return work
}

async function finish(userId: string): Promise<boolean> {
  const isGone = await settleDeletions(userId)
  if (isGone) toast.show({ text: 'Your account is deleted.' })
  return isGone
}
