import { useLoad } from '@/core/data/use-load'
import { useAction } from '@/ui/screen-kit'
import type { Bill, Part } from './bill-rules'
import { FAILED } from './bill-words'
import { closeBill, deleteBill, loadCircleBills, reopenPart, settlePart } from './bills-store'

/**
 * Whether each part was last marked settled, or open again, by its key: why that failed may be read in a panel that was opened
 * since.
 */
const wanted = new Map<string, boolean>()

/** A circle's bills as they are loaded, and what is written about those that stand there. */
export function useBills(circleId: string, uid: string) {
  const load = useLoad(`bills:${circleId}:${uid}`, () => loadCircleBills(circleId, uid), [
    'circle_bills',
    'circle_members',
    'blocks',
  ])
  // Whoever comes back while a part is being marked finds that still under way.
  const action = useAction({ perKey: true, form: `bills ${circleId} ${uid}` })
  // A row goes on with what the server says by then, and not with a second press.
  const after = load.reload
  return {
    load,
    data: load.data?.state === 'ready' ? load.data.value : null,
    isMissing: load.data?.state === 'missing',
    isBusy: action.busy !== null,
    isMarking: ({ id }: Bill, userId: string) => action.isBusy(`${id} ${userId}`),
    isManaging: ({ id }: Bill) => action.isBusy(id),
    /** Why closing or deleting a bill failed. */
    errorOf: ({ id }: Bill) => action.errorOf(id),
    /** Why a part wasn't marked. It is no error any more where only the answer was lost. */
    partErrorOf: ({ id }: Bill, { userId, isSettled }: Part) => {
      const key = `${id} ${userId}`
      return wanted.get(key) === !isSettled ? action.errorOf(key) : null
    },
    mark: ({ id }: Bill, userId: string, settled: boolean) => {
      const key = `${id} ${userId}`
      wanted.set(key, settled)
      return settled
        ? action.run(key, () => settlePart(id, userId), { failed: FAILED.settle, after })
        : action.run(key, () => reopenPart(id, userId), { failed: FAILED.reopen, feel: 'tap', after })
    },
    close: ({ id }: Bill) => action.run(id, () => closeBill(id), { failed: FAILED.close, after }),
    remove: ({ id }: Bill) => action.run(id, () => deleteBill(id), { failed: FAILED.remove, after }),
  }
}

export type Bills = ReturnType<typeof useBills>
