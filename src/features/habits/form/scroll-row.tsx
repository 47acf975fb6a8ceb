import type { ReactNode } from 'react'
import { ScrollView, StyleSheet } from 'react-native'

/** One row of a card that scrolls sideways, from the card's one edge to the other. */
export const ScrollRow = ({ children }: { children: ReactNode }) => (
  <ScrollView
    horizontal
    showsHorizontalScrollIndicator={false}
    keyboardShouldPersistTaps="handled"
    style={styles.bleed}
    contentContainerStyle={styles.row}
  >
    {children}
  </ScrollView>
)

const styles = StyleSheet.create({
  bleed: { marginHorizontal: -16 },
  row: { gap: 8, paddingHorizontal: 16, paddingVertical: 2 },
})
