import { type ComponentProps, type ComponentRef, useLayoutEffect, useRef, useState } from 'react'
import { StyleSheet, Text } from 'react-native'

/** As small as a phone would make it, when nothing else was said. */
const SMALLEST = 0.5
/** Widths are told in whole points. */
const SPARE = 0.01
/** Letters may reach so far out of their lines. */
const ROUNDED = 6

/** How much smaller a text of several lines grows at once, until all of it is there. */
const STEP = 0.93

/** The browser has no such texts: this one measures its line, and is drawn as much smaller as it is too long. */
export function FittedText({ style, minimumFontScale = SMALLEST, ...rest }: ComponentProps<typeof Text>) {
  const text = useRef<ComponentRef<typeof Text>>(null)
  const [scale, setScale] = useState(1)
  useLayoutEffect(() => {
    const { scrollWidth, clientWidth, scrollHeight, clientHeight } = text.current as unknown as HTMLElement
    if (clientWidth === 0) return
    if (Number(rest.numberOfLines) > 1 && scrollHeight > clientHeight + ROUNDED) {
      setScale((now) => Math.max(minimumFontScale, now * STEP))
    }
    if (scrollWidth <= clientWidth) return
    setScale((now) => Math.max(minimumFontScale, (now * clientWidth) / scrollWidth - SPARE))
  })
  const { fontSize } = StyleSheet.flatten(style) ?? {}
  return <Text ref={text} {...rest} style={[style, fontSize !== undefined && { fontSize: fontSize * scale }]} />
}
