import { useLoad } from '@/core/data/use-load'
import { useAction } from '@/ui/screen-kit'
import type { Bill } from './bill-rules'
import { FAILED } from './bill-words'
import { closeBill, deleteBill, loadCircleBills, reopenPart, settlePart } from './bills-store'

/** A circle's bills as they are loaded, and what is written about those that stand there. */
export function useBills(circleId: string, uid: string) {
  const load = useLoad(`bills:${circleId}:${uid}`, () => loadCircleBills(circleId, uid), [
    'circle_bills',
    'circle_members',
    'blocks',
  ])
  const action = useAction()
  // A row goes on with what the server says by then, and not with a second press.
  const after = load.reload
  return {
    load,
    data: load.data?.state === 'ready' ? load.data.value : null,
    isMissing: load.data?.state === 'missing',
    /** The part or bill that is being written. */
    busy: action.busy,
    errorOf: ({ id }: Bill) => (action.errorAt?.startsWith(id) ? action.error : null),
    mark: ({ id }: Bill, userId: string, settled: boolean) =>
      settled
        ? action.run(partKey(id, userId), () => settlePart(id, userId), { failed: FAILED.settle, after })
        : action.run(partKey(id, userId), () => reopenPart(id, userId), { failed: FAILED.reopen, feel: 'tap', after }),
    close: ({ id }: Bill) => action.run(id, () => closeBill(id), { failed: FAILED.close, after }),
    remove: ({ id }: Bill) => action.run(id, () => deleteBill(id), { failed: FAILED.remove, after }),
  }
}

export type Bills = ReturnType<typeof useBills>

export const partKey = (billId: string, userId: string) => `${billId}:${userId}`
