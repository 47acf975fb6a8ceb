import { StyleSheet } from 'react-native'
import { useNotebook } from '@/core/look/notebook'
import { Gliding } from '@/ui/motion/gliding'
import { useClose } from './close'

/** Parts the rows within a card. */
export const Rule = () => (
  <Gliding style={[styles.rule, useClose() && styles.close, { backgroundColor: useNotebook().line }]} />
)

const styles = StyleSheet.create({ rule: { height: 1, marginVertical: 10 }, close: { marginVertical: 5 } })
