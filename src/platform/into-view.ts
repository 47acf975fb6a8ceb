import type { ComponentRef } from 'react'
import type { View } from 'react-native'

/** What a view on the phone knows of itself; a scroll view besides brings its own methods. */
type Placed = {
  parentNode: Placed | null
  getBoundingClientRect: () => { top: number; bottom: number }
  scrollTop: number
  scrollTo?: (to: { y: number; animated: boolean }) => void
}

const MARGIN = 12

/** Scrolls as little as shows the whole of it. What is higher than the room there shows its beginning. */
export function bringIntoView(view: ComponentRef<typeof View>): void {
  const placed = view as unknown as Placed
  let around = placed.parentNode
  while (around && !around.scrollTo) around = around.parentNode
  if (!around) return
  const [own, room] = [placed.getBoundingClientRect(), around.getBoundingClientRect()]
  const above = own.top - MARGIN - room.top
  const below = own.bottom + MARGIN - room.bottom
  const by = above < 0 ? above : Math.max(0, Math.min(above, below))
  if (by !== 0) around.scrollTo?.({ y: Math.max(0, around.scrollTop + by), animated: true })
}
