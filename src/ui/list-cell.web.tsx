import { type ComponentProps, useLayoutEffect, useRef } from 'react'
import { View } from 'react-native'

/**
 * A row's place in a recycling list. The browser tells a row's size a moment late: one that has left the list by then must
 * keep silent, or the list looks for a row that it no longer has.
 */
export function ListCell({ onLayout, ...rest }: ComponentProps<typeof View>) {
  const isHere = useRef(false)
  useLayoutEffect(() => {
    isHere.current = true
    return () => {
      isHere.current = false
    }
  }, [])
  return <View {...rest} onLayout={(event) => isHere.current && onLayout?.(event)} />
}
