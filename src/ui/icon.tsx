import Ionicons from '@expo/vector-icons/Ionicons'
import type { ColorValue, StyleProp, TextStyle } from 'react-native'
import type { IconName } from '@/core/icon-name'

export type { IconName }

export type IconProps = { name: IconName; size: number; color: ColorValue; style?: StyleProp<TextStyle> }

/** A glyph of the icon font. It says nothing to a screen reader: the control around it does. */
export function Icon({ name, size, color, style }: IconProps) {
  return <Ionicons name={name} size={size} color={color as string} style={style} accessible={false} aria-hidden />
}
