import { useEffect, useEffectEvent } from 'react'
import { onBackButton } from '@/platform/back-button'

/** The phone's own back button goes back a step too, where there is one. */
export function useStepBack(active: boolean, back: () => void) {
  const press = useEffectEvent(() => {
    back()
    return true
  })
  useEffect(() => (active ? onBackButton(() => press()) : undefined), [active])
}
