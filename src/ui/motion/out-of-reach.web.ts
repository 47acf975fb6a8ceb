import { type ComponentRef, type RefObject, useLayoutEffect } from 'react'
import type { View } from 'react-native'

/** In the browser some views take presses again inside of one that takes none, and the keyboard reaches all of them. */
export function useOutOfReach(view: RefObject<ComponentRef<typeof View> | null>, away: boolean): void {
  useLayoutEffect(() => {
    const element = view.current as unknown as HTMLElement | null
    if (element) element.inert = away
  }, [view, away])
}
