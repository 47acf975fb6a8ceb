import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Icon } from '@/ui/icon'
import { categoryIcon, type MoneyCategory } from './categories'

type Props = { category: MoneyCategory; size?: number; color?: string; style?: StyleProp<ViewStyle> }

/** The small picture of a category: a drawn one is as wide as an emoji. It is silent: the name stands beside it. */
export function CategoryMark({ category, size = 18, color, style }: Props) {
  const look = useNotebook()
  const icon = categoryIcon(category.key)
  const line = Math.round(size * 1.3)
  return (
    <View aria-hidden style={[styles.box, { minWidth: line }, style]}>
      {icon ? (
        <Icon name={icon} size={size} color={color ?? look.ink} />
      ) : (
        <Text accessible={false} allowFontScaling={false} style={{ fontSize: size, lineHeight: line }}>
          {category.emoji}
        </Text>
      )}
    </View>
  )
}

const styles = StyleSheet.create({ box: { alignItems: 'center' } })
