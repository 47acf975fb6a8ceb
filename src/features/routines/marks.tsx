import type { ColorValue, StyleProp, TextStyle } from 'react-native'
import { useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Icon } from '@/ui/icon'
import { routineIcon, stepIcon } from './step-icons'

type MarkProps = { size?: number; color?: ColorValue; style?: StyleProp<TextStyle> }

/** The icon of a step's title. Draws nothing where `hasStepIcon` says no. */
export function StepIcon({ title, size = 18, color, style }: MarkProps & { title: string }) {
  const { ink } = useNotebook()
  const name = stepIcon(title)
  return name && <Icon name={name} size={size} color={color ?? ink} style={style} />
}

/** A routine's icon, else the emoji itself. */
export function RoutineMark({ emoji, size = 18, color, style }: MarkProps & { emoji: string | null }) {
  const { ink } = useNotebook()
  const name = routineIcon(emoji)
  if (name) return <Icon name={name} size={size} color={color ?? ink} style={style} />
  if (!emoji) return null
  return (
    <Text accessible={false} aria-hidden style={[{ fontSize: size }, style]}>
      {emoji}
    </Text>
  )
}
