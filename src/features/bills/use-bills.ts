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
  const action = useAction({ perKey: true })
  // A row goes on with what the server says by then, and not with a second press.
  const after = load.reload
  return {
    load,
    data: load.data?.state === 'ready' ? load.data.value : null,
    isMissing: load.data?.state === 'missing',
    isBusy: action.busy !== null,
    isMarking: ({ id }: Bill, userId: string) =>
      ['settled', 'open'].some((to) => action.isBusy(`${id} ${userId} ${to}`)),
    isManaging: ({ id }: Bill) => action.isBusy(id),
    /** Why the last write about a bill failed. It is no error any more where only its answer was lost. */
    errorOf: ({ id, parts }: Bill) => {
      const [at, userId, wanted] = action.errorAt?.split(' ') ?? []
      const part = parts.find((one) => one.userId === userId)
      const hasArrived = part?.isSettled === (wanted === 'settled')
      return at === id && !hasArrived ? action.error : null
    },
    mark: ({ id }: Bill, userId: string, settled: boolean) =>
      settled
        ? action.run(`${id} ${userId} settled`, () => settlePart(id, userId), { failed: FAILED.settle, after })
        : action.run(`${id} ${userId} open`, () => reopenPart(id, userId), {
            failed: FAILED.reopen,
            feel: 'tap',
            after,
          }),
    close: ({ id }: Bill) => action.run(id, () => closeBill(id), { failed: FAILED.close, after }),
    remove: ({ id }: Bill) => action.run(id, () => deleteBill(id), { failed: FAILED.remove, after }),
  }
}

export type Bills = ReturnType<typeof useBills>
