import { type ComponentRef, type RefObject, useEffect, useEffectEvent } from 'react'
import type { View, ViewStyle } from 'react-native'
import { onBackButton } from '@/platform/back-button'
import { overWindow } from '@/platform/page-frame'

type Box = RefObject<ComponentRef<typeof View> | null>
const elementOf = (box: Box) => box.current as unknown as HTMLElement | null

/**
 * In the browser Escape, Back and a click beside the page close an open drawer. The keyboard goes into it and stays off the page
 * under it, until it goes back to where it was.
 */
export function useDrawerManners(isOpen: boolean, close: () => void, page: Box, menu: Box) {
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
    const under = elementOf(page)
    if (!isOpen || !under) return
    const opener = document.activeElement
    under.inert = true
    elementOf(menu)?.focus({ preventScroll: true })
    return () => {
      under.inert = false
      const isOver = document.activeElement?.closest('dialog, [aria-modal]')
      if (!isOver && opener instanceof HTMLElement && opener.isConnected) opener.focus({ preventScroll: true })
    }
  }, [isOpen, page, menu])
  useEffect(() => {
    if (!isOpen) return
    const listener = (event: KeyboardEvent) => onKey(event)
    const onClick = ({ target }: MouseEvent) => {
      if (target === document.body || target === document.documentElement) back()
    }
    document.addEventListener('keydown', listener)
    document.addEventListener('click', onClick)
    const offBack = onBackButton(() => back())
    return () => {
      document.removeEventListener('keydown', listener)
      document.removeEventListener('click', onClick)
      offBack()
    }
  }, [isOpen])
}

/**
 * A closed drawer lies beside the page, where the keyboard would still find its links. It hides once it has gone, and shows at
 * once, as nothing hidden takes the focus.
 */
export const drawerStyle = (isOpen: boolean): ViewStyle =>
  ({
    visibility: isOpen ? 'visible' : 'hidden',
    transition: isOpen ? 'transform 0.3s' : 'transform 0.3s, visibility 0.3s',
  }) as ViewStyle

/** Under the page, whose own scrim ends where it does: in a wide window all of it is dimmed. */
export const besidePage = (isOpen: boolean) =>
  ({ ...overWindow, pointerEvents: 'none', opacity: isOpen ? 1 : 0, transition: 'opacity 0.3s' }) as ViewStyle
