import type { ComponentRef } from 'react'
import type { View } from 'react-native'

const MARGIN = '12px'

/** As on the phone. */
export function bringIntoView(view: ComponentRef<typeof View>): void {
  const element = view as unknown as HTMLElement
  let around = element.parentElement
  while (around && !/auto|scroll/.test(getComputedStyle(around).overflowY)) around = around.parentElement
  const isHigher = !!around && element.offsetHeight > around.clientHeight
  element.style.scrollMarginBlock = MARGIN
  element.scrollIntoView({ block: isHigher ? 'start' : 'nearest', behavior: 'smooth' })
}
