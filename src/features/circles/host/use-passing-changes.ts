import { useEffect } from 'react'
import { useChanges } from '@/core/data/use-changes'

/**
 * `useChanges` for as long as its sheet is open: at the next opening, a switch that was never saved would pass for what is
 * set. Changes that stayed because the app ended go as well.
 */
export function usePassingChanges<T extends object>(key: string, row: T) {
  const form = useChanges(key, row)
  const { restored, drop } = form
  useEffect(() => {
    if (restored) void drop()
  }, [restored, drop])
  useEffect(() => () => void drop(), [drop])
  return form
}
