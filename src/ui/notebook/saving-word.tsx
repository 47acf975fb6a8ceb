import { StyleSheet, type TextStyle, View } from 'react-native'
import { Text } from '@/core/look/text'

/** Lies over a control's own words, which keep their room: nothing beside it slides away from under a finger. */
export const SavingWord = ({ style }: { style: TextStyle }) => (
  <View style={[StyleSheet.absoluteFill, styles.over]}>
    <Text numberOfLines={1} style={style}>
      Saving
    </Text>
  </View>
)

const styles = StyleSheet.create({ over: { alignItems: 'center', justifyContent: 'center' } })
