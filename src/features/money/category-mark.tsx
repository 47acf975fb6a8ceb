import { type StyleProp, StyleSheet, type TextStyle } from 'react-native'
import { useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Icon } from '@/ui/icon'
import { categoryIcon, type MoneyCategory } from './categories'

type Props = { category: MoneyCategory; size?: number; color?: string; style?: StyleProp<TextStyle> }

/** The small picture of a category. It is silent: its name stands beside it. */
export function CategoryMark({ category, size = 18, color, style }: Props) {
  const look = useNotebook()
  const icon = categoryIcon(category.key)
  if (icon) return <Icon name={icon} size={size} color={color ?? look.ink} style={style} />
  return (
    <Text
      aria-hidden
      accessible={false}
      style={[styles.emoji, { fontSize: size, lineHeight: Math.round(size * 1.3) }, style]}
    >
      {category.emoji}
    </Text>
  )
}

const styles = StyleSheet.create({ emoji: { textAlign: 'center' } })
