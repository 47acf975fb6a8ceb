import { type ComponentRef, type RefObject, useEffect, useEffectEvent } from 'react'
import type { View, ViewStyle } from 'react-native'
import { onBackButton } from '@/platform/back-button'

/** The phone's back button closes an open drawer before it leaves the screen. */
export function useDrawerManners(
  isOpen: boolean,
  close: () => void,
  _page: RefObject<ComponentRef<typeof View> | null>,
) {
  const back = useEffectEvent(() => {
    close()
    return true
  })
  useEffect(() => (isOpen ? onBackButton(() => back()) : undefined), [isOpen])
}

export const drawerStyle = (_isOpen: boolean): ViewStyle => ({})
