import { block, unblock } from '@/features/safety/blocks'
import { tap } from '@/ui/haptics'
import { wasDone } from '../told'

/** Blocks the other one of a chat of two, or lets them write again. The chat follows the table of blocks. */
export async function toggleBlock(uid: string, peerId: string, isBlocked: boolean): Promise<boolean> {
  tap()
  return isBlocked
    ? wasDone(await unblock(uid, peerId), "Couldn't unblock. Try again.")
    : wasDone(await block(uid, peerId), "Couldn't block. Try again.")
}
