import Ionicons from '@expo/vector-icons/Ionicons'
import type { ComponentProps } from 'react'
import type { ColorValue, StyleProp, TextStyle } from 'react-native'

export type IconName = ComponentProps<typeof Ionicons>['name']

export type IconProps = { name: IconName; size: number; color: ColorValue; style?: StyleProp<TextStyle> }

/** A glyph of the icon font. It says nothing to a screen reader: the control around it does. */
export function Icon({ name, size, color, style }: IconProps) {
  return <Ionicons name={name} size={size} color={color as string} style={style} accessible={false} aria-hidden />
}
