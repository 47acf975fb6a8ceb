import { useEffect, useEffectEvent } from 'react'
import { useChanges } from '@/core/data/use-changes'

/**
 * `useChanges` for as long as its sheet is open: at the next opening, a switch that was never saved would pass for what is
 * set. What is being saved then stays until that is answered. Changes that stayed because the app ended go as well.
 */
export function usePassingChanges<T extends object>(key: string, row: T, isSaving: boolean) {
  const form = useChanges(key, row)
  const { restored, drop } = form
  useEffect(() => {
    if (restored) void drop()
  }, [restored, drop])
  const leave = useEffectEvent(() => {
    if (!isSaving) void drop()
  })
  useEffect(() => () => leave(), [])
  return form
}
