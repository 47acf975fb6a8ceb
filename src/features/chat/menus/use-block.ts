import { failureWords } from '@/core/data/failure-words'
import { block, unblock } from '@/features/safety/blocks'
import { tap } from '@/ui/haptics'
import { useLastPress } from '@/ui/screen-kit'

/**
 * Blocks the other one of a chat of two, or lets them write again. The last press shows at once, whatever is loaded until it is
 * stored.
 */
export function useBlock(uid: string, stored: (isBlocked: boolean) => void) {
  // No row has room for what failed: a note says it.
  const last = useLastPress<boolean>('blocked people', { shown: false, stored: (_id, isBlocked) => stored(isBlocked) })
  const write = (peerId: string) => async (to: boolean) => {
    const answer = to ? await block(uid, peerId) : await unblock(uid, peerId)
    return answer.state === 'ready' || failureWords(answer, `Couldn't ${to ? 'block' : 'unblock'}. Try again.`)
  }
  return {
    shown: last.shown,
    toggle(peerId: string, isBlocked: boolean) {
      tap()
      void last.press(peerId, isBlocked, !isBlocked, write(peerId))
    },
  }
}
