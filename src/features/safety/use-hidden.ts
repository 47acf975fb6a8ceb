import { useLoad } from '@/core/data/use-load'
import { isHidden, loadHidden } from './hide-list'

/**
 * What somebody has reported is hidden from them, wherever it stands: whatever lists what others made hands over its rows, and draws
 * those that are `shown`. It loads again after a report on the same screen.
 */
export function useHidden(uid: string) {
  // Each load is a set of its own, or no screen would notice what is new in it.
  const load = useLoad(uid && `hidden:${uid}`, async (): Promise<ReadonlySet<string>> => new Set(await loadHidden(uid)))
  const shown = <Row extends { id: string }>(type: string, rows: readonly Row[]): Row[] =>
    rows.filter(({ id }) => !isHidden(load.data, type, id))
  return { ...load, shown }
}
