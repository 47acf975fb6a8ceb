import type { ComponentProps } from 'react'
import {
  TextInput as PlatformInput,
  Text as PlatformText,
  type StyleProp,
  StyleSheet,
  type TextStyle,
} from 'react-native'
import { useFirstFocus } from '@/platform/first-focus'
import { FittedText } from '@/platform/fitted-text'
import { inElements } from '@/platform/shared-page'
import { enlarged } from '@/platform/text-size'
import { useFittedHint } from './fitted-hint'
import { withHeldUnits } from './held-units'
import { font } from './notebook'

const FACES: Record<string, string> = {
  '500': font.medium,
  '600': font.semibold,
  '700': font.bold,
  bold: font.bold,
  '800': font.heavy,
  '900': font.heavy,
}

/** As on the phone, where a long word never holds a row apart and a name in Arabic stays beside its picture. */
const base: TextStyle = { minWidth: 0, textAlign: 'left' }
const narrows: TextStyle = { minWidth: 0 }

/** Sets the app's typeface by the style's weight, unless the style names a face of its own. */
export function withFace(style: StyleProp<TextStyle>): StyleProp<TextStyle> {
  const flat = StyleSheet.flatten(style)
  if (flat?.fontFamily) return style
  const fontFamily = FACES[String(flat?.fontWeight ?? '400')] ?? font.regular
  // The face is heavy already: with the weight left in place the platform would thicken it once more.
  return [style, { fontFamily, fontWeight: 'normal' }]
}

/** How many times its own size a text may have: those that say so keep theirs, whatever is set on the phone. */
const most = (text: { allowFontScaling?: boolean; maxFontSizeMultiplier?: number | null }) =>
  text.allowFontScaling === false ? 1 : text.maxFontSizeMultiplier

export function Text({ style, children, ...rest }: ComponentProps<typeof PlatformText>) {
  const Drawn = rest.adjustsFontSizeToFit ? FittedText : PlatformText
  return (
    <Drawn {...rest} style={[base, enlarged(withFace(style), most(rest))]}>
      {/* Words that can be copied stay as they were written. */}
      {inElements(rest.selectable ? children : withHeldUnits(children))}
    </Drawn>
  )
}

export function TextInput({ style, ref, ...rest }: ComponentProps<typeof PlatformInput>) {
  const focus = useFirstFocus(ref, rest.autoFocus)
  const fitted = useFittedHint(rest, style)
  const { value = '', maxLength } = rest
  return (
    <PlatformInput
      {...fitted.input}
      {...focus}
      // Of a longer text, as two phones may have written it together, a phone's field would drop the end at the next letter.
      maxLength={maxLength && Math.max(maxLength, value.length)}
      // A browser's field knows only this older word for staying open after Enter.
      blurOnSubmit={rest.submitBehavior === 'submit' ? false : undefined}
      style={[narrows, enlarged(withFace(fitted.style), most(rest))]}
    />
  )
}
