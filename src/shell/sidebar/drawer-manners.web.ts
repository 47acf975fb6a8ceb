import { useEffect, useEffectEvent } from 'react'
import type { ViewStyle } from 'react-native'

/** In the browser Escape closes an open drawer. */
export function useDrawerManners(isOpen: boolean, close: () => void) {
  const onKey = useEffectEvent((event: KeyboardEvent) => {
    if (event.key !== 'Escape' || event.defaultPrevented) return
    event.preventDefault()
    close()
  })
  useEffect(() => {
    if (!isOpen) return
    const listener = (event: KeyboardEvent) => onKey(event)
    document.addEventListener('keydown', listener)
    return () => document.removeEventListener('keydown', listener)
  }, [isOpen])
}

/** A closed drawer lies beside the page, where the keyboard would still find its links. */
export const drawerStyle = (isOpen: boolean): ViewStyle =>
  ({ visibility: isOpen ? 'visible' : 'hidden', transition: 'transform 0.3s, visibility 0.3s' }) as ViewStyle
