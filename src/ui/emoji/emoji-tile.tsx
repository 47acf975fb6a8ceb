import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'

type Props = { emoji: string; size?: number /** Another shape or colour. */; style?: StyleProp<ViewStyle> }

/** The emoji at the start of a row. It is decoration: the row's words say what it shows. */
export function EmojiTile({ emoji, size = 38, style }: Props) {
  const look = useNotebook()
  const fontSize = Math.round(size * 0.48)
  return (
    <View
      aria-hidden
      style={[
        styles.tile,
        { width: size, height: size, borderRadius: size * 0.3, backgroundColor: look.raised },
        style,
      ]}
    >
      <Text
        allowFontScaling={false}
        style={[{ fontSize, lineHeight: Math.round(fontSize * 1.33) }, look.isNight && styles.rim]}
      >
        {emoji}
      </Text>
    </View>
  )
}

const styles = StyleSheet.create({
  tile: { alignItems: 'center', justifyContent: 'center' },
  // Footprints and black hearts are as dark as the night's tiles.
  rim: { textShadowColor: 'rgba(242,237,227,0.65)', textShadowRadius: 3, textShadowOffset: { width: 0, height: 0 } },
})
