import type { ComponentRef } from 'react'
import type { Text, View } from 'react-native'

type Heard = ComponentRef<typeof View> | ComponentRef<typeof Text>

/** As on the phone. A browser follows the focus, which has gone with what held it. */
export function hearNext(view: Heard | null | undefined): void {
  const element = view as unknown as HTMLElement | null
  if (!element || document.activeElement !== document.body) return
  if (element.tabIndex < 0) element.setAttribute('tabindex', '-1')
  element.focus({ preventScroll: true })
}
