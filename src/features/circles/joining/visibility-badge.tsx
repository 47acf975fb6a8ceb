import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Icon } from '@/ui/icon'
import type { CircleVisibility } from './visibility-store'

type Props = {
  visibility: CircleVisibility
  /** On the circle's own page; small in a list. */
  large?: boolean
}

/** Marks who can join a circle. */
export function VisibilityBadge({ visibility, large = false }: Props) {
  const look = useNotebook()
  const ink = look.inkSoft
  if (visibility === 'private') {
    return (
      <View role="img" aria-label="Private circle">
        <Icon name="lock-closed" size={large ? 13 : 11} color={large ? ink : look.inkFaint} />
      </View>
    )
  }
  return (
    <View
      role="img"
      aria-label="Public circle: anyone can find it and join"
      style={[styles.pill, large && styles.large, { borderColor: look.lineStrong }]}
    >
      <Icon name="enter-outline" size={large ? 13 : 11} color={ink} />
      <Text style={face(look, 'bold', large ? 12.5 : 11, { color: ink, lineHeight: large ? 16 : 14 })}>Public</Text>
    </View>
  )
}

const styles = StyleSheet.create({
  pill: {
    flexShrink: 0,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 3,
    paddingHorizontal: 6,
    paddingVertical: 1,
    borderWidth: 1,
    borderRadius: 999,
  },
  large: { gap: 4, paddingHorizontal: 8, paddingVertical: 2 },
})
