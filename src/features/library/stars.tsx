import { StyleSheet, View } from 'react-native'
import { useNotebook } from '@/core/look/notebook'
import { select } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { PressableScale } from '@/ui/motion/press'

type Props = {
  /** 1 to 5, or null for no rating. */
  value: number | null
  /** Without it the stars only show. A tap on the present rating takes it away. */
  onChange?: (value: number | null) => void
  size?: number
  gap?: number
}

export function Stars({ value, onChange, size = 26, gap = 6 }: Props) {
  const look = useNotebook()
  const stars = [1, 2, 3, 4, 5].map((n) => {
    const isFilled = value !== null && n <= value
    const star = (
      <Icon name={isFilled ? 'star' : 'star-outline'} size={size} color={isFilled ? look.amber : look.inkFaint} />
    )
    if (!onChange) return <View key={n}>{star}</View>
    return (
      <PressableScale
        key={n}
        scaleTo={0.85}
        hitSlop={{ top: 10, bottom: 10, left: 6, right: 6 }}
        aria-label={`${n} of 5`}
        aria-selected={n === value}
        onPress={() => {
          select()
          onChange(n === value ? null : n)
        }}
      >
        {star}
      </PressableScale>
    )
  })
  const spoken = onChange ? 'Rating' : `${value ?? 0} of 5 stars`
  return (
    <View role={onChange ? 'group' : 'img'} aria-label={spoken} style={[styles.row, { gap }]}>
      {stars}
    </View>
  )
}

const styles = StyleSheet.create({ row: { flexDirection: 'row', alignItems: 'center' } })
