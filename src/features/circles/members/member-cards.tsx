import { StyleSheet, View } from 'react-native'
import type { Places } from '@/core/places'
import { PlacedCards } from '@/ui/placed-cards'

/** Those that it doesn't name follow. */
const ORDER = ['message', 'start a pact']

/** What other features let one begin with a member. */
export const MemberCards = (facts: Places['circle member']) => (
  <View style={styles.row}>
    <PlacedCards place="circle member" facts={facts} order={ORDER} />
  </View>
)

const styles = StyleSheet.create({ row: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 8 } })
