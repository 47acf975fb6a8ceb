import { useEffect, useEffectEvent } from 'react'
import type { ViewStyle } from 'react-native'
import { onBackButton } from '@/platform/back-button'

/** The phone's back button closes an open drawer before it leaves the screen. */
export function useDrawerManners(isOpen: boolean, close: () => void) {
  const back = useEffectEvent(() => {
    close()
    return true
  })
  useEffect(() => (isOpen ? onBackButton(() => back()) : undefined), [isOpen])
}

export const drawerStyle = (_isOpen: boolean): ViewStyle => ({})
