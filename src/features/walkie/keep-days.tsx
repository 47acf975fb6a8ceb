import { StyleSheet, View } from 'react-native'
import { useLoad } from '@/core/data/use-load'
import { Chip } from '@/ui/notebook-kit'
import { ChipRow, Soft } from '@/ui/screen-kit'
import { DM_KEEP_DAYS, KEEP_DAYS, type WalkiePlace } from './walkie-rules'
import { loadKeepDays, setKeepDays } from './walkie-store'

type Props = {
  place: WalkiePlace
  /** May change what holds for the whole circle. */
  canManage: boolean
  onFailed: (words: string) => void
}

/** For how long notes are there. Nothing while that isn't known. */
export function KeepDays({ place: { kind, id }, canManage, onFailed }: Props) {
  const load = useLoad(kind === 'circle' ? `walkie days:${id}` : null, () => loadKeepDays(id), ['circles'])
  const days = kind === 'dm' ? DM_KEEP_DAYS : load.data?.state === 'ready' ? load.data.value : null
  if (days === null) return null
  if (kind === 'dm' || !canManage)
    return <Soft size={13} text={`Notes are kept for ${days} days.`} style={styles.words} />

  const show = (value: number) => load.change(() => ({ state: 'ready', value }))
  const choose = async (next: number) => {
    show(next)
    if ((await setKeepDays(id, next)).state === 'ready') return
    show(days)
    onFailed("Couldn't change how long notes are kept.")
  }
  return (
    <View role="group" aria-label="Keep notes for" style={styles.row}>
      <Soft size={13} text="Keep notes for" />
      <ChipRow>
        {KEEP_DAYS.map((one) => (
          <Chip key={one} small label={`${one} days`} selected={one === days} onPress={() => void choose(one)} />
        ))}
      </ChipRow>
    </View>
  )
}

const styles = StyleSheet.create({
  words: { textAlign: 'center' },
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', justifyContent: 'center', gap: 8 },
})
