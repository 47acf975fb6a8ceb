import { useNavigation } from 'expo-router'
import { useInsertionEffect, useRef, useState } from 'react'
import { toast } from '../motion/toast'

/**
 * Says in a note why something failed, where what it was pressed on has gone meanwhile, or lies below another page, and nobody
 * could read it there. What is always drawn, such as a sheet, says whether it is open (`shown`).
 */
export function useLeftNote(shown = true) {
  const screen = useNavigation()
  const isShown = useRef(false)
  const [tell] = useState(() => toast.later())
  // Other effects end also while another page lies over this one.
  useInsertionEffect(() => {
    isShown.current = shown
    return () => {
      isShown.current = false
    }
  }, [shown])
  return (text: string) => {
    if (!isShown.current || !screen.isFocused()) tell({ text })
  }
}
