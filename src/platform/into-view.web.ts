import type { ComponentRef } from 'react'
import type { View } from 'react-native'

const MARGIN = 12

/** As on the phone. The browser's own way would also move whatever else holds the view, such as a sheet that leaves. */
export function bringIntoView(view: ComponentRef<typeof View>): void {
  const element = view as unknown as HTMLElement
  let around = element.parentElement
  while (around && !/auto|scroll/.test(getComputedStyle(around).overflowY)) around = around.parentElement
  if (!around) return
  const [own, room] = [element.getBoundingClientRect(), around.getBoundingClientRect()]
  const above = own.top - MARGIN - room.top
  const below = own.bottom + MARGIN - room.bottom
  const by = above < 0 ? above : Math.max(0, Math.min(above, below))
  if (by !== 0) around.scrollBy({ top: by, behavior: 'smooth' })
}
