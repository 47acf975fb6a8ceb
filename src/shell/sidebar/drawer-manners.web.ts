import { type ComponentRef, type RefObject, useEffect, useEffectEvent } from 'react'
import type { View, ViewStyle } from 'react-native'
import { onBackButton } from '@/platform/back-button'

/** In the browser Escape and Back close an open drawer, and the keyboard stays off the page under it. */
export function useDrawerManners(
  isOpen: boolean,
  close: () => void,
  page: RefObject<ComponentRef<typeof View> | null>,
) {
  const onKey = useEffectEvent((event: KeyboardEvent) => {
    if (event.key !== 'Escape' || event.defaultPrevented) return
    event.preventDefault()
    close()
  })
  const back = useEffectEvent(() => {
    close()
    return true
  })
  useEffect(() => {
    const under = page.current as unknown as HTMLElement | null
    if (!isOpen || !under) return
    const opener = document.activeElement
    under.inert = true
    return () => {
      under.inert = false
      const lost = document.activeElement === null || document.activeElement === document.body
      if (lost && opener instanceof HTMLElement && opener.isConnected) opener.focus({ preventScroll: true })
    }
  }, [isOpen, page])
  useEffect(() => {
    if (!isOpen) return
    const listener = (event: KeyboardEvent) => onKey(event)
    document.addEventListener('keydown', listener)
    const offBack = onBackButton(() => back())
    return () => {
      document.removeEventListener('keydown', listener)
      offBack()
    }
  }, [isOpen])
}

/** A closed drawer lies beside the page, where the keyboard would still find its links. */
export const drawerStyle = (isOpen: boolean): ViewStyle =>
  ({ visibility: isOpen ? 'visible' : 'hidden', transition: 'transform 0.3s, visibility 0.3s' }) as ViewStyle
