import { useIsFocused } from 'expo-router'
import { useEffect, useEffectEvent } from 'react'
import { onBackButton } from '@/platform/back-button'

/** The phone's own back button goes back a step too, where there is one. Screens on top of this one keep theirs. */
export function useStepBack(active: boolean, back: () => void) {
  const inView = useIsFocused()
  const press = useEffectEvent(() => {
    back()
    return true
  })
  useEffect(() => (active && inView ? onBackButton(() => press()) : undefined), [active, inView])
}
