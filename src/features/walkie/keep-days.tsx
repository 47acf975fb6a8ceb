import { StyleSheet, View } from 'react-native'
import { useLoad } from '@/core/data/use-load'
import { Chip } from '@/ui/notebook-kit'
import { ChipRow, RowError, Soft, useLastPress } from '@/ui/screen-kit'
import { DM_KEEP_DAYS, KEEP_DAYS, type WalkiePlace } from './walkie-rules'
import { loadKeepDays, setKeepDays } from './walkie-store'

type Props = {
  place: WalkiePlace
  /** May change what holds for the whole circle. */
  canManage: boolean
}

/** For how long notes are there. Nothing while that isn't known. */
export function KeepDays({ place: { kind, id }, canManage }: Props) {
  const load = useLoad(kind === 'circle' ? `walkie days:${id}` : null, () => loadKeepDays(id), ['circles'])
  const choices = useLastPress<number>(`walkie days ${id}`, {
    failed: "Couldn't change how long notes are kept.",
    stored: (_id, value) => load.change(() => ({ state: 'ready', value })),
  })
  const days = kind === 'dm' ? DM_KEEP_DAYS : load.data?.state === 'ready' ? load.data.value : null
  if (days === null) return null
  if (kind === 'dm' || !canManage)
    return <Soft size={13} text={`Notes are kept for ${days} days.`} style={styles.words} />

  const choose = (next: number) => choices.press(id, days, next, (last) => setKeepDays(id, last))
  return (
    <>
      <View role="group" aria-label="Keep notes for" style={styles.row}>
        <Soft size={13} text="Keep notes for" />
        <ChipRow>
          {KEEP_DAYS.map((one) => (
            <Chip
              key={one}
              small
              label={`${one} days`}
              selected={one === choices.shown(id, days)}
              onPress={() => void choose(one)}
            />
          ))}
        </ChipRow>
      </View>
      <RowError text={choices.errorOf(id)} />
    </>
  )
}

const styles = StyleSheet.create({
  words: { textAlign: 'center' },
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', justifyContent: 'center', gap: 8 },
})
