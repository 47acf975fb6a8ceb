import { useEffect, useEffectEvent } from 'react'
import { BackHandler, type ViewStyle } from 'react-native'

/** The phone's back button closes an open drawer before it leaves the screen. */
export function useDrawerManners(isOpen: boolean, close: () => void) {
  const back = useEffectEvent(() => {
    close()
    return true
  })
  useEffect(() => {
    if (!isOpen) return
    const subscription = BackHandler.addEventListener('hardwareBackPress', () => back())
    return () => subscription.remove()
  }, [isOpen])
}

export const drawerStyle = (_isOpen: boolean): ViewStyle => ({})
