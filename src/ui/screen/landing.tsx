import { type ReactNode, useRef } from 'react'
import { View } from 'react-native'

type Props = { /** Told once where on the page it stands. */ onPlace: (y: number) => void; children: ReactNode }

/** Around what has just been made, so that the page can take its maker there. */
export function Landing({ onPlace, children }: Props) {
  const placed = useRef(false)
  return (
    <View
      onLayout={({ nativeEvent }) => {
        if (!placed.current) onPlace(nativeEvent.layout.y)
        placed.current = true
      }}
    >
      {children}
    </View>
  )
}
