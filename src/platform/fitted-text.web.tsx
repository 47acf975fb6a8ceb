import { type ComponentProps, type ComponentRef, useLayoutEffect, useRef, useState } from 'react'
import { StyleSheet, Text } from 'react-native'

/** As small as a phone would make it, when nothing else was said. */
const SMALLEST = 0.5
/** Widths are told in whole points. */
const SPARE = 0.01

/** The browser has no such texts: this one measures its line, and is drawn as much smaller as it is too long. */
export function FittedText({ style, minimumFontScale = SMALLEST, ...rest }: ComponentProps<typeof Text>) {
  const text = useRef<ComponentRef<typeof Text>>(null)
  const [scale, setScale] = useState(1)
  useLayoutEffect(() => {
    const { scrollWidth, clientWidth } = text.current as unknown as HTMLElement
    if (clientWidth === 0 || scrollWidth <= clientWidth) return
    setScale((now) => Math.max(minimumFontScale, (now * clientWidth) / scrollWidth - SPARE))
  })
  const { fontSize } = StyleSheet.flatten(style) ?? {}
  return <Text ref={text} {...rest} style={[style, fontSize !== undefined && { fontSize: fontSize * scale }]} />
}
