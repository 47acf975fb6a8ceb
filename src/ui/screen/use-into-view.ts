import { type ComponentRef, useContext, useEffect, useRef } from 'react'
import type { View } from 'react-native'
import { bringIntoView } from '@/platform/into-view'
import { RecycledRow } from '@/ui/recycled-row'

/** Until it has taken its room, and a sheet or a foot has made some for it. */
const STANDS_AFTER_MS = 300

/**
 * For what must be read as soon as it is said, such as why something wasn't saved: its view comes onto the screen by itself.
 * `said` changes with the words, and is nothing while there are none. A long list draws its rows anew while one scrolls, which
 * would pull it back to what was said before: there it stays where it is, beside what was pressed.
 */
export function useIntoView(said: unknown) {
  const view = useRef<ComponentRef<typeof View>>(null)
  const isInList = useContext(RecycledRow) !== null
  useEffect(() => {
    if (!said || isInList) return
    const timer = setTimeout(() => view.current && bringIntoView(view.current), STANDS_AFTER_MS)
    return () => clearTimeout(timer)
  }, [said, isInList])
  return view
}
