import { type ComponentRef, type RefObject, useEffect, useEffectEvent } from 'react'
import type { View, ViewStyle } from 'react-native'
import { onBackButton } from '@/platform/back-button'

type Box = RefObject<ComponentRef<typeof View> | null>

/** The phone's back button closes an open drawer before it leaves the screen. */
export function useDrawerManners(isOpen: boolean, close: () => void, _page: Box, _menu: Box) {
  const back = useEffectEvent(() => {
    close()
    return true
  })
  useEffect(() => (isOpen ? onBackButton(() => back()) : undefined), [isOpen])
}

export const drawerStyle = (_isOpen: boolean): ViewStyle => ({})

export const besidePage = (_isOpen: boolean): ViewStyle => ({ display: 'none' })
