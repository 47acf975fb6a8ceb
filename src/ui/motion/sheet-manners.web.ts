import { useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react'
import { onBackButton } from '@/platform/back-button'
import type { Manners } from './sheet-manners'

const open: object[] = []

// The browser's window closes when Escape is released as well, and by then another may be the topmost.
if (typeof document !== 'undefined') {
  window.addEventListener('keyup', (event) => event.key === 'Escape' && event.stopPropagation(), true)
}

/** A window that lies under this one still holds the focus fast until this one is fully up. */
function letFocusIn(event: FocusEvent) {
  const windows = document.querySelectorAll('[aria-modal]')
  if (event.target instanceof Node && windows[windows.length - 1]?.contains(event.target)) event.stopPropagation()
}

/**
 * What the phone's own window does by itself: the focus goes into the sheet and back to where it was, and Escape closes
 * the topmost sheet, as Back does. It stands first in the sheet, so that it sees where the focus was before a field inside takes it.
 */
export function SheetManners({ panel, up, onClose }: Manners) {
  const opener = useRef<Element | null>(null)

  useLayoutEffect(() => {
    opener.current = document.activeElement
    window.addEventListener('focus', letFocusIn, true)
    return () => window.removeEventListener('focus', letFocusIn, true)
  }, [])

  useEffect(() => {
    const element = panel.current as unknown as HTMLElement | null
    const dialog = element?.closest('[aria-modal]')
    if (dialog && !dialog.hasAttribute('aria-label')) {
      const title = element?.querySelector('[role=heading], h1, h2, h3')?.textContent
      if (title) dialog.setAttribute('aria-label', title)
    }
    if (element && !element.contains(document.activeElement)) element.focus({ preventScroll: true })
    const timer = setTimeout(() => window.removeEventListener('focus', letFocusIn, true), 50)
    return () => {
      clearTimeout(timer)
      const from = opener.current
      const lost = document.activeElement === null || document.activeElement === document.body
      if (lost && from instanceof HTMLElement && from.isConnected) from.focus({ preventScroll: true })
    }
  }, [panel])

  const close = useEffectEvent(onClose)
  useEffect(() => {
    if (!up) return
    const me = {}
    open.push(me)
    const onKey = (event: KeyboardEvent) => {
      if (event.key !== 'Escape' || event.defaultPrevented || event.isComposing || open.at(-1) !== me) return
      // A question of the system's lies over all sheets, and has its own.
      if (event.target instanceof Element && event.target.closest('dialog')) return
      // Marked as answered, so that one press closes one thing.
      event.preventDefault()
      close()
    }
    // Before a text field hears of it: that keeps its keys to itself.
    document.addEventListener('keydown', onKey, true)
    const offBack = onBackButton(() => {
      close()
      return true
    })
    return () => {
      offBack()
      document.removeEventListener('keydown', onKey, true)
      open.splice(open.indexOf(me), 1)
    }
  }, [up])

  return null
}
