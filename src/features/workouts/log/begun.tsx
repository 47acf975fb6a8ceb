import { StyleSheet, View } from 'react-native'
import { storedTime } from '@/core/days'
import { useNotebook } from '@/core/look/notebook'
import { Icon } from '@/ui/icon'
import { Gliding, toast } from '@/ui/motion-kit'
import { QuietButton } from '@/ui/notebook-kit'
import { LinkText, Soft, TextBox } from '@/ui/screen-kit'
import type { WorkoutLog } from './workout-log'
import type { Workout } from './workout-state'

/** What to do with what was filled in, or why it wasn't. */
export function Hint({ text, busy }: { text: string | null; busy: boolean }) {
  const shown = busy ? 'Finish or discard the workout below first, then repeat that one.' : text
  return shown && <Soft text={shown} style={styles.hint} />
}

/** What stands above the exercises of a workout. */
export function Begun({ log, workout }: { log: WorkoutLog; workout: Workout }) {
  const { entries, name, restoredAt } = workout
  return (
    <>
      {restoredAt !== null && <Restored startedAt={restoredAt} onDiscard={log.discardDraft} />}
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

type RestoredProps = { startedAt: number; onDiscard: WorkoutLog['discardDraft'] }

function Restored({ startedAt, onDiscard }: RestoredProps) {
  const look = useNotebook()
  const began = new Date(startedAt)
  const time = storedTime(began.getHours(), began.getMinutes())
  const discard = () => {
    const putBack = onDiscard()
    if (putBack) toast.show({ text: 'Workout discarded.', undo: putBack })
  }
  return (
    <Gliding style={[styles.restored, { backgroundColor: look.sheet, borderColor: look.line }]}>
      <Icon name="time-outline" size={18} color={look.inkSoft} />
      <View style={styles.words}>
        <Soft text={`Your workout from ${time} is back, just as you left it.`} />
        <LinkText label="Discard" tone="danger" onPress={discard} />
      </View>
    </Gliding>
  )
}

const styles = StyleSheet.create({
  hint: { marginBottom: 14 },
  name: { marginBottom: 12 },
  guided: { alignSelf: 'flex-start', marginBottom: 14 },
  restored: { flexDirection: 'row', gap: 10, borderWidth: 1, borderRadius: 14, padding: 12, marginBottom: 14 },
  words: { flex: 1, gap: 6 },
})
