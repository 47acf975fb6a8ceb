import { StyleSheet, View } from 'react-native'
import { within } from '@/core/cut-text'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { toast } from '@/ui/motion-kit'
import { Card, QuietButton } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { Soft } from '@/ui/screen-kit'
import { RetryWord } from '@/ui/states'
import { isBodyweight } from '../exercise-names'
import { ExercisePhoto } from '../exercises/exercise-photo'
import { dbFor } from '../exercises/library'
import { useLibrary } from '../exercises/use-library'
import { detectPr, estimatedOneRepMax, pastOf, progressNote } from '../record-rules'
import { describeSets, isFilled, repWords, volumeKg } from '../set-rules'
import { SetRow } from './set-row'
import { SetSteppers } from './set-steppers'
import type { WorkoutEntry } from './workout-draft'
import type { WorkoutLog } from './workout-log'

const RECORD = { weight: 'Heaviest', volume: 'Most volume', reps: 'Most reps' }

type Props = {
  log: WorkoutLog
  entry: WorkoutEntry
  onHowTo: (name: string) => void
  onPlates: (kg: number) => void
}

/** An exercise of the workout: its sets beside last time's, and what they come to. */
export function ExerciseCard({ log, entry, onHowTo, onPlates }: Props) {
  const { key, name, sets, ghost, aim } = entry
  const open = sets.findIndex(({ done }) => !done)
  const current = open < 0 ? sets.length - 1 : open
  const set = sets[current]
  // Half of a workout is always less.
  const progress =
    sets.every(({ done }) => done) && progressNote(volumeKg(sets), Number(entry.history?.[0]?.volume_kg ?? 0))
  const best = sets.find(({ isWarmup, weightKg, reps }) => !isWarmup && (weightKg ?? 0) > 0 && (reps ?? 0) > 0)
  const once = best && estimatedOneRepMax(best.weightKg ?? 0, best.reps ?? 0)
  return (
    <Card>
      <Head log={log} entry={entry} onHowTo={onHowTo} />
      <LastTime entry={entry} onRetry={() => log.retryHistory(key)} />
      {sets.map((one, place) => (
        <SetRow
          // biome-ignore lint/suspicious/noArrayIndexKey: a set is known by its place, as its ghost is
          key={place}
          log={log}
          of={key}
          place={place}
          set={one}
          ghost={ghost?.[place]}
          removable={sets.length > 1}
        />
      ))}
      {aim && <Soft size={13.5} text={aim} style={styles.line} />}
      {set && (
        <SetSteppers
          name={name}
          place={current}
          set={set}
          ghost={ghost?.[current]}
          onChange={(part) => log.updateSet(key, current, part)}
          onPlates={onPlates}
          onCountIn={(timed) => log.countIn(key, timed)}
        />
      )}
      <View style={styles.end}>
        <QuietButton label="Add set" icon="add" onPress={() => log.addSet(key)} />
        <Soft size={13.5} text={describeSets(sets)} style={styles.sum} />
      </View>
      {progress && <Soft size={13.5} text={progress} style={styles.line} />}
      {once && <Soft size={13.5} text={`Estimated one rep max ${once}kg`} style={styles.line} />}
    </Card>
  )
}

type HeadProps = Pick<Props, 'log' | 'entry' | 'onHowTo'>

function Head({ log, entry: { key, name, sets, history }, onHowTo }: HeadProps) {
  const look = useNotebook()
  const db = dbFor(name, useLibrary())
  const record = detectPr(sets, pastOf(history ?? []))
  const remove = () => {
    const putBack = log.removeEntry(key)
    if (putBack && sets.some(isFilled)) toast.show({ text: `${within(name)} removed.`, undo: putBack })
  }
  return (
    <View style={styles.head}>
      {db && (
        <Pressable
          role="button"
          aria-label={`How to do ${name}`}
          onPress={() => {
            tap()
            onHowTo(name)
          }}
        >
          <ExercisePhoto id={db.id} size={44} radius={10} moving={false} bodyweight={isBodyweight(name)} />
        </Pressable>
      )}
      <View style={styles.name}>
        <Text role="heading" aria-level={2} numberOfLines={1} style={face(look, 'bold', 17, { lineHeight: 22 })}>
          {name}
        </Text>
        {record && (
          <View style={styles.record}>
            <Icon name="trophy" size={13} color={look.amberText} />
            <Text style={face(look, 'semibold', 13, { color: look.amberText, lineHeight: 17 })}>{RECORD[record]}</Text>
          </View>
        )}
      </View>
      <Pressable role="button" aria-label={`Remove ${name}`} hitSlop={12} onPress={remove}>
        <Icon name="close" size={20} color={look.inkSoft} />
      </Pressable>
    </View>
  )
}

function LastTime({ entry, onRetry }: { entry: WorkoutEntry; onRetry: () => void }) {
  const { history, loadingHistory } = entry
  if (history === null)
    return (
      <View style={styles.failed}>
        <Soft size={13.5} text="Couldn't check your history. " />
        <RetryWord busy={loadingHistory} onPress={onRetry} />
      </View>
    )
  const [last] = history
  if (loadingHistory) return <Soft size={13.5} text="checking your history…" />
  if (!last) return <Soft size={13.5} text="First time logging this" />
  const told = [
    last.sets === 1 ? '1 set' : `${last.sets} sets`,
    // Timed sets have none.
    last.total_reps > 0 && repWords(last.total_reps),
    Number(last.best_weight) > 0 && `best ${last.best_weight}kg`,
  ]
  return <Soft size={13.5} text={`Last time: ${told.filter(Boolean).join(', ')}`} />
}

const styles = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'center', gap: 12, marginBottom: 8 },
  name: { flex: 1 },
  record: { flexDirection: 'row', alignItems: 'center', gap: 5 },
  failed: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center' },
  line: { marginTop: 10 },
  end: { flexDirection: 'row', alignItems: 'center', gap: 12, marginTop: 14 },
  sum: { flex: 1, textAlign: 'right' },
})
