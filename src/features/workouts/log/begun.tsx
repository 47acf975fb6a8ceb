import { StyleSheet, View } from 'react-native'
import { lastDone } from '@/core/date-words'
import { useToday } from '@/core/day/use-today'
import { isoDay, storedTime } from '@/core/days'
import { useNotebook } from '@/core/look/notebook'
import { Icon } from '@/ui/icon'
import { Gliding, toast } from '@/ui/motion-kit'
import { QuietButton } from '@/ui/notebook-kit'
import { LinkText, Soft, TextBox } from '@/ui/screen-kit'
import type { WorkoutLog } from './workout-log'
import type { Workout } from './workout-state'

type Props = { log: WorkoutLog; workout: Workout }

/** What to do with what was filled in, or why it wasn't. */
export function Hint({ log, workout: { hint, busy, restoredAt } }: Props) {
  if (!busy) return hint && <Soft text={hint} style={styles.hint} />
  return (
    <View style={[styles.hint, styles.busy]}>
      <Soft text="Finish or discard the workout below first, then repeat that one." />
      {restoredAt === null && <Discard log={log} />}
    </View>
  )
}

/** What stands above the exercises of a workout. */
export function Begun({ log, workout }: Props) {
  const { entries, name, restoredAt } = workout
  return (
    <>
      {restoredAt !== null && <Restored startedAt={restoredAt} log={log} />}
      <TextBox
        value={name}
        onChangeText={log.rename}
        maxLength={80}
        placeholder="Name it, like Push day (optional)"
        style={styles.name}
      />
      {entries.some(({ sets }) => sets.some(({ done }) => !done)) && (
        <QuietButton label="Go set by set" icon="play-circle-outline" onPress={log.goGuided} style={styles.guided} />
      )}
    </>
  )
}

function Restored({ startedAt, log }: { startedAt: number; log: WorkoutLog }) {
  const look = useNotebook()
  const today = useToday()
  const began = new Date(startedAt)
  const day = isoDay(began)
  const time = storedTime(began.getHours(), began.getMinutes())
  const from = day === today ? time : `${lastDone(day, today)}, ${time},`
  return (
    <Gliding style={[styles.restored, { backgroundColor: look.sheet, borderColor: look.line }]}>
      <Icon name="time-outline" size={18} color={look.inkSoft} />
      <View style={styles.words}>
        <Soft text={`Your workout from ${from} is back, just as you left it.`} />
        <Discard log={log} />
      </View>
    </Gliding>
  )
}

function Discard({ log }: { log: WorkoutLog }) {
  const discard = () => {
    const putBack = log.discardDraft()
    if (putBack) toast.show({ text: 'Workout discarded.', undo: putBack })
  }
  return <LinkText label="Discard" tone="danger" onPress={discard} />
}

const styles = StyleSheet.create({
  hint: { marginBottom: 14 },
  busy: { gap: 6 },
  name: { marginBottom: 12 },
  guided: { alignSelf: 'flex-start', marginBottom: 14 },
  restored: { flexDirection: 'row', gap: 10, borderWidth: 1, borderRadius: 14, padding: 12, marginBottom: 14 },
  words: { flex: 1, gap: 6 },
})
