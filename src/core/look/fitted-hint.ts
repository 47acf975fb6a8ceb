import { type ComponentProps, useState } from 'react'
import { type LayoutChangeEvent, type StyleProp, StyleSheet, type TextInput, type TextStyle } from 'react-native'
import { useFontScale } from '@/platform/text-size'
import { font } from './notebook'

/** How wide letters are for each point of their size, about: a hint needs to fit, not to fill its field. */
const WIDTHS: [letters: RegExp, width: number][] = [
  [/[ ,.'’:;·|ilIj()]/, 0.26],
  [/[-/1ftrJ?]/, 0.38],
  [/[mwMW@…]/, 0.9],
  [/[A-Z0-9]/, 0.67],
  [/./s, 0.6],
]
const hintWidth = (hint: string): number =>
  [...hint].reduce((sum, letter) => sum + (WIDTHS.find(([letters]) => letters.test(letter))?.[1] ?? 0), 0)
/** By so much heavy letters, and those with serifs, may be wider. */
const WIDER = 1.25

/** How high a line of the app's letters is for each point of their size. */
const LINE = 1.2

/** No hint grows smaller than this: one that needs it has too many words. */
const SMALLEST = 0.65

type Input = Omit<ComponentProps<typeof TextInput>, 'style'>

/**
 * A field of one line cuts a hint that is too long for it, as with large letters on a small phone. An empty one writes it
 * smaller, until it fits.
 */
export function useFittedHint(
  input: Input,
  style: StyleProp<TextStyle>,
): { style: StyleProp<TextStyle>; input: Input } {
  const { placeholder = '', multiline, value, defaultValue, onLayout, onChangeText } = input
  const fontScale = useFontScale()
  const [wide, setWide] = useState(0)
  const [isBegun, setBegun] = useState(!!defaultValue)
  const {
    fontFamily,
    fontSize,
    padding,
    paddingHorizontal = padding,
    borderWidth = 0,
  } = StyleSheet.flatten(style) ?? {}
  if (!placeholder || multiline || fontSize === undefined) return { style, input }

  const isUsual = !fontFamily || fontFamily === font.regular
  const needs = hintWidth(placeholder) * fontSize * fontScale * (isUsual ? 1 : WIDER)
  const room = wide - 2 * (borderWidth + (typeof paddingHorizontal === 'number' ? paddingHorizontal : 0))
  const isEmpty = value === undefined ? !isBegun : value === ''
  const fits = !isEmpty || wide === 0 || needs <= room
  return {
    // Its line stays as high as that of what is typed.
    style: fits
      ? style
      : [style, { fontSize: fontSize * Math.max(SMALLEST, room / needs), lineHeight: fontSize * LINE }],
    input: {
      ...input,
      onLayout: (event: LayoutChangeEvent) => {
        setWide(Math.round(event.nativeEvent.layout.width))
        onLayout?.(event)
      },
      onChangeText: (text) => {
        if (value === undefined) setBegun(text !== '')
        onChangeText?.(text)
      },
    },
  }
}
