import { Text, type TextStyle } from 'react-native'
import type { IconProps } from './icon'

/**
 * The phone's twin brings the whole icon font and a table of its names. Here the page has rules that draw an element by
 * the icon's name, made for the icons in use (`scripts/fonts/web-fonts.ts`).
 */
export function Icon({ name, size, color, style }: IconProps) {
  const glyph: TextStyle = { fontFamily: 'icons', fontSize: size, color, fontWeight: 'normal', fontStyle: 'normal' }
  const mark = { dataSet: { icon: name } }
  return <Text {...mark} aria-hidden selectable={false} style={[glyph, style]} />
}
