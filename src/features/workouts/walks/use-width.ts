import { useState } from 'react'
import type { LayoutChangeEvent } from 'react-native'

/** The room across that a map can fill. */
export function useWidth() {
  const [width, setWidth] = useState(0)
  const onLayout = ({ nativeEvent }: LayoutChangeEvent) => setWidth(Math.round(nativeEvent.layout.width))
  return { width, onLayout }
}
