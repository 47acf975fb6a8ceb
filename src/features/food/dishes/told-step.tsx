import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { SheetTitle } from '@/ui/screen-kit'

export const LookingStep = () => (
  <View style={styles.looking}>
    <SheetTitle text="Looking at your plate" />
    <ActivityIndicator size="large" color={useNotebook().amber} style={styles.waiting} />
  </View>
)

/** One sentence in place of dishes. */
export const ToldStep = ({ line }: { line: string }) => (
  <Text role="alert" style={face(useNotebook(), 'medium', 16, { lineHeight: 23 })}>
    {line}
  </Text>
)

const styles = StyleSheet.create({
  looking: { gap: 8 },
  waiting: { paddingVertical: 32 },
})
