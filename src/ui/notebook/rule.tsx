import { StyleSheet, View } from 'react-native'
import { useNotebook } from '@/core/look/notebook'

/** Parts the rows within a card. */
export const Rule = () => <View style={[styles.rule, { backgroundColor: useNotebook().line }]} />

const styles = StyleSheet.create({ rule: { height: 1, marginVertical: 10 } })
