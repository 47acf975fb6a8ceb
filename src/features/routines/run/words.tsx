/*
 * Draws a line of text in the notebook's soft ink; a given `style` comes last and so overrides the
 * defaults.
 */
import type { StyleProp, TextStyle } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'

/** A soft line on the routines' screens. */
export function Soft({ text, style }: { text: string; style?: StyleProp<TextStyle> }) {
  const look = useNotebook()
  return <Text style={[face(look, 'regular', 14, { color: look.inkSoft, lineHeight: 20 }), style]}>{text}</Text>
}
