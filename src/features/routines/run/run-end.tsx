import { StyleSheet, View } from 'react-native'
import type { useChanges } from '@/core/data/use-changes'
import { clockTime } from '@/core/days'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Icon } from '@/ui/icon'
import { Card, PrintedButton, QuietButton } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { opening } from '@/ui/screen/open-path'
import { type Action, ErrorLine, Field, OtherVersion, Soft } from '@/ui/screen-kit'
import type { Routine, RoutineRunRecord } from '../routine-rules'
import type { RunNote } from '../runs-store'

const MOST_NOTE = 500

const doneAt = (time: string) => `Done at ${clockTime(time)}.`

type FinishProps = {
  /** Another phone has finished the run while its line was being written here. */
  finishedAt: string | null
  note: ReturnType<typeof useChanges<RunNote>>
  action: Action
  onFinish: () => void
}

/** Every step has its answer, or the line about them isn't stored yet. */
export function FinishCard({ finishedAt, note, action, onFinish }: FinishProps) {
  const look = useNotebook()
  const busy = action.busy !== null
  return (
    <Card>
      <Text role="heading" aria-level={2} style={face(look, 'bold', 18, { ...styles.heading, lineHeight: 24 })}>
        {finishedAt ? doneAt(finishedAt) : "That's everything."}
      </Text>
      <Field
        multiline
        label="A line about it, if you like"
        maxLength={MOST_NOTE}
        editable={!busy}
        value={note.value.note}
        onChangeText={(text) => note.change({ note: text })}
      />
      <OtherVersion form={note} action={action} says={{ note: true }} style={styles.other} />
      <ErrorLine text={action.error} />
      <PrintedButton label={finishedAt ? 'Save' : 'Finish'} icon="checkmark" loading={busy} onPress={onFinish} />
    </Card>
  )
}

const GOODBYE: Partial<Record<Routine['part'], string>> = { morning: 'A good start.', evening: 'Sleep well.' }

type DoneProps = {
  routine: Routine
  run: RoutineRunRecord
  isToday: boolean
  error: string | null
  busy: boolean
  onReopen: () => void
}

export function DoneCard({ routine, run, isToday, error, busy, onReopen }: DoneProps) {
  const look = useNotebook()
  const goodbye = isToday && GOODBYE[routine.part]
  const askSkin = routine.kind === 'skincare' && isToday ? opening('/skincare?checkin=1') : undefined
  return (
    <Card style={styles.done}>
      <Text style={face(look, 'bold', 18, { lineHeight: 24 })}>{doneAt(run.finishedAt ?? '')}</Text>
      {goodbye && <Soft text={goodbye} />}
      {run.note && <Soft style={{ color: look.ink }} text={run.note} />}
      {askSkin && (
        <Pressable role="button" onPress={askSkin} style={styles.skin}>
          <Text style={face(look, 'semibold', 14.5, { ...styles.fills, lineHeight: 20 })}>
            How does your skin feel today?
          </Text>
          <Icon name="chevron-forward" size={16} color={look.inkFaint} />
        </Pressable>
      )}
      <View style={styles.reopen}>
        <ErrorLine text={error} />
        <QuietButton label="Reopen" loading={busy} onPress={onReopen} />
      </View>
    </Card>
  )
}

const styles = StyleSheet.create({
  other: { marginBottom: 14 },
  heading: { marginBottom: 12 },
  done: { gap: 6 },
  skin: { flexDirection: 'row', alignItems: 'center', gap: 8, minHeight: 44 },
  fills: { flex: 1 },
  reopen: { alignItems: 'flex-start', marginTop: 8 },
})
