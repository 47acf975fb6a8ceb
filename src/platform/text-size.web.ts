import { type StyleProp, StyleSheet, type TextStyle } from 'react-native'

const USUAL = 16

/** The size that somebody has set in their browser is the page's own. It holds until the page is loaded anew. */
const scale =
  typeof document === 'undefined'
    ? 1
    : (Number.parseFloat(getComputedStyle(document.documentElement).fontSize) || USUAL) / USUAL

export const useFontScale = (): number => scale

/** A text in the size that was asked for, but never `most` times its own. */
export function enlarged(style: StyleProp<TextStyle>, most?: number | null): StyleProp<TextStyle> {
  const by = Math.min(scale, most ?? Number.POSITIVE_INFINITY)
  if (by === 1) return style
  const { fontSize, lineHeight } = StyleSheet.flatten(style) ?? {}
  return [
    style,
    fontSize !== undefined && { fontSize: fontSize * by },
    lineHeight !== undefined && { lineHeight: lineHeight * by },
  ]
}
