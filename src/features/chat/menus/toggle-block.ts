import { block, unblock } from '@/features/safety/blocks'
import { tap } from '@/ui/haptics'
import { wasDone } from '../told'

/** Blocks the other one of a chat of two, or lets them write again. It shows at once, and as it was where that fails. */
export async function toggleBlock(
  uid: string,
  peerId: string,
  isBlocked: boolean,
  show: (isBlocked: boolean) => void,
): Promise<void> {
  tap()
  show(!isBlocked)
  const isDone = isBlocked
    ? wasDone(await unblock(uid, peerId), "Couldn't unblock. Try again.")
    : wasDone(await block(uid, peerId), "Couldn't block. Try again.")
  if (!isDone) show(isBlocked)
}
