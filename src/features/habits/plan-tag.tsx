import { StyleSheet, View } from 'react-native'
import { tap } from '@/ui/haptics'
import { PlanTag as Pill } from '@/ui/notebook-kit'

type Props = { title: string; pct: number | null; onPress?: () => void }

/** The plan that a habit belongs to, and how far it is. */
export function PlanTag({ title, pct, onPress }: Props) {
  const open =
    onPress &&
    (() => {
      tap()
      onPress()
    })
  return (
    <View style={styles.row}>
      <Pill text={pct === null ? title : `${title} · ${pct}%`} onPress={open} />
    </View>
  )
}

const styles = StyleSheet.create({ row: { flexDirection: 'row', maxWidth: '100%' } })
