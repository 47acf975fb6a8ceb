import type { ComponentRef } from 'react'
import { AccessibilityInfo, type Text, type View } from 'react-native'

type Heard = ComponentRef<typeof View> | ComponentRef<typeof Text>

/** Whoever listens goes on from here: what their screen reader stood on has gone. Without one nothing happens. */
export function hearNext(view: Heard | null | undefined): void {
  if (view) AccessibilityInfo.sendAccessibilityEvent(view, 'focus')
}
