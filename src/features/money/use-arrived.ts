import { useEffect, useEffectEvent } from 'react'
import type { useDraft } from '@/core/data/use-draft'

type Sending<Form extends object> = Pick<ReturnType<typeof useDraft<Form>>, 'value' | 'ready' | 'idFor' | 'drop'>

/**
 * An answer that got lost may have left its row behind. A list that brings it has saved the form, and whatever is typed by
 * then is something new: it must not write over the one that stands there.
 */
export function useArrived<Form extends object, Row extends { id: string }>(
  draft: Sending<Form>,
  rows: readonly Row[] | null,
  {
    waits,
    isSame,
    onArrived,
  }: {
    /** Nothing is typed, or it is being saved. */
    waits: boolean
    /** Whether the form still says what the row does. */
    isSame: (row: Row) => boolean
    onArrived: (row: Row) => void
  },
) {
  const look = useEffectEvent(() => {
    if (waits || !draft.ready) return
    const row = rows?.find(({ id }) => id === draft.idFor())
    if (!row) return
    void (isSame(row) ? draft.drop() : draft.drop({ ...draft.value }))
    onArrived(row)
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: whatever it waits for makes it look again
  useEffect(() => look(), [rows, draft.ready, waits])
}
