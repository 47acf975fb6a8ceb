import { createContext, useContext } from 'react'
import { useSafeAreaInsets } from 'react-native-safe-area-context'

/** How high the tabs' bar below a page is, without the safe area; 0 where a page reaches down to the window's end. */
export const BarBelow = createContext(0)

/** What a page's last thing leaves free for the phone's own bar: nothing where the tabs' bar does that. */
export function useEndRoom(): number {
  const { bottom } = useSafeAreaInsets()
  return useContext(BarBelow) > 0 ? 0 : bottom
}
