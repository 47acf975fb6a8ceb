import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { SectionLabel } from '@/ui/screen-kit'

/** One piece of a kit under its name. */
export function Piece({ name, row = false, children }: { name: string; row?: boolean; children: ReactNode }) {
  return (
    <View style={styles.piece}>
      <SectionLabel text={name} />
      <View style={row ? styles.row : styles.column}>{children}</View>
    </View>
  )
}

/** As long as words get. */
export const LONG = 'Donaudampfschifffahrtsgesellschaftskapitän and everything he still has to do before the evening'
export const RTL = 'عبد الرحمن الأندلسي'

export const nothing = () => {}

const styles = StyleSheet.create({
  piece: { marginBottom: 14 },
  column: { gap: 12 },
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 12 },
})
