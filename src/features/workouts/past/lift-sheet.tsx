import { StyleSheet, View } from 'react-native'
import { useLoad } from '@/core/data/use-load'
import { useToday } from '@/core/day/use-today'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { grouped } from '@/core/numbers'
import { walkTitle } from '@/features/health/health-rules'
import { Sheet, SheetBody } from '@/ui/motion-kit'
import { ProgressBar, SkeletonCard } from '@/ui/notebook-kit'
import { SheetTitle, Soft } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { loadHistory } from '../log/lookups'
import type { ExerciseHistoryRow } from '../record-rules'
import { repWords } from '../set-rules'

const TIMES = 12

type Props = { uid: string /** Without one the sheet is closed. */; name: string | null; onClose: () => void }

/** How an exercise has gone lately. */
export const LiftSheet = ({ uid, name, onClose }: Props) => (
  <Sheet bare visible={name !== null} onClose={onClose}>
    {name !== null && <Lift key={name} uid={uid} name={name} />}
  </Sheet>
)

function Lift({ uid, name }: { uid: string; name: string }) {
  const today = useToday()
  const load = async () => (await loadHistory(name, TIMES)) ?? Promise.reject()
  const { data: rows, failed, reload } = useLoad(`lift:${uid}:${name}`, load, ['activity_sets'])
  const top = Math.max(1, ...(rows ?? []).map(({ best_weight }) => Number(best_weight)))
  return (
    <SheetBody>
      <SheetTitle text={name} lines={2} />
      <Soft text="Your best working set each time, newest first." style={styles.line} />
      {!rows && !failed && <SkeletonCard height={160} />}
      {!rows && failed && <LoadError compact title="Couldn't load this lift" onRetry={reload} />}
      {rows?.length === 0 && <Soft text="No working sets saved for this yet." />}
      {rows?.map((row, at) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a day may hold the exercise twice, and nothing else tells the rows apart
        <Time key={at} row={row} top={top} today={today} />
      ))}
    </SheetBody>
  )
}

function Time({ row, top, today }: { row: ExerciseHistoryRow; top: number; today: string }) {
  const look = useNotebook()
  const [weight, volume] = [Number(row.best_weight), Number(row.volume_kg)]
  const work = `${row.sets} ${row.sets === 1 ? 'set' : 'sets'}`
  // An older server doesn't tell how long a set was held.
  const count = row.best_reps || !row.best_seconds ? repWords(row.best_reps ?? 0) : `${row.best_seconds}s`
  return (
    <View style={styles.time}>
      <View style={styles.row}>
        <View style={styles.words}>
          <Soft size={13} text={walkTitle({ local_date: row.local_date, started_at: null }, today)} />
          <Text style={face(look, 'bold', 17, { lineHeight: 23 })}>{weight > 0 ? `${weight}kg` : count}</Text>
        </View>
        <Soft size={13} text={volume > 0 ? `${work}, ${grouped(volume)} kg` : work} />
      </View>
      {weight > 0 && (
        <View aria-hidden>
          <ProgressBar pct={Math.round((100 * weight) / top)} height={4} />
        </View>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  line: { marginTop: 2, marginBottom: 16 },
  time: { gap: 8, marginBottom: 18 },
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'flex-end', gap: 10 },
  words: { flexGrow: 1 },
})
