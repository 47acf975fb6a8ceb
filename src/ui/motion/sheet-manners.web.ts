import { useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react'
import type { Manners } from './sheet-manners'

const open: object[] = []

/**
 * What the phone's own window does by itself: the focus goes into the sheet and back to where it was, and Escape closes
 * the topmost sheet. It stands first in the sheet, so that it sees where the focus was before a field inside takes it.
 */
export function SheetManners({ panel, up, onClose }: Manners) {
  const opener = useRef<Element | null>(null)

  useLayoutEffect(() => {
    opener.current = document.activeElement
  }, [])

  useEffect(() => {
    const element = panel.current as unknown as HTMLElement | null
    const dialog = element?.closest('[aria-modal]')
    if (dialog && !dialog.hasAttribute('aria-label')) {
      const title = element?.querySelector('[role=heading], h1, h2, h3')?.textContent
      if (title) dialog.setAttribute('aria-label', title)
    }
    if (element && !element.contains(document.activeElement)) element.focus({ preventScroll: true })
    return () => {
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
      // Marked as answered, so that one press closes one thing.
      event.preventDefault()
      close()
    }
    document.addEventListener('keydown', onKey)
    return () => {
      document.removeEventListener('keydown', onKey)
      open.splice(open.indexOf(me), 1)
    }
  }, [up])

  return null
}
