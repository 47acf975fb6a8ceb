import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useFontScale } from '@/platform/text-size'
import { Icon, type IconName } from '@/ui/icon'
import { Card } from '@/ui/notebook-kit'

/** Side by side, and below each other where larger texts need the room. */
export const Stats = ({ children }: { children: ReactNode }) => <View style={styles.row}>{children}</View>

/** One figure of a walk, with what it tells. */
export function Stat({ icon, value, label }: { icon?: IconName; value: string; label: string }) {
  const look = useNotebook()
  return (
    <Card accessible style={[styles.tile, { minWidth: 92 * useFontScale() }]}>
      {icon && <Icon name={icon} size={17} color={look.inkFaint} />}
      <Text numberOfLines={1} style={face(look, 'bold', 17, { lineHeight: 22, fontVariant: ['tabular-nums'] })}>
        {value}
      </Text>
      <Text style={kicker(look)}>{label}</Text>
    </Card>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 10 },
  tile: { flex: 1, alignItems: 'center', gap: 3, paddingVertical: 12, paddingHorizontal: 6 },
})
