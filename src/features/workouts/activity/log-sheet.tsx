import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { useDraft } from '@/core/data/use-draft'
import { lastDone } from '@/core/date-words'
import { dayOfWords } from '@/core/day/use-opened-day'
import { useToday } from '@/core/day/use-today'
import { ACTIVITY_KINDS, type ActivityKind, kindLook } from '@/features/health/exercise-types'
import { Sheet } from '@/ui/motion-kit'
import { Chip, PrintedButton } from '@/ui/notebook-kit'
import { ChipRow, OtherDay, ScrollRow, SheetTitle, TextBox, useAction } from '@/ui/screen-kit'
import { typedSeconds } from './activity-rules'
import { saveSession } from './activity-store'

const KINDS = Object.keys(ACTIVITY_KINDS) as ActivityKind[]
const MINUTES = [15, 30, 45, 60, 90]
type Words = {
  label: string
  minutes: string
  note: string
  /** On which they were begun; null while there are none. */
  day: string | null
  /** As which they were sent: their row may be there already. */
  kind: ActivityKind | null
}
const NOTHING: Words = { label: '', minutes: '', note: '', day: null, kind: null }

type Props = {
  uid: string
  visible: boolean
  onClose: () => void
  onSaved: (session: { id: string; day: string }) => void
}

/**
 * Anything that was done today, by hand. Give it a new key at each opening: the words stay with their day, and the kind begins
 * anew unless they couldn't be saved.
 */
export function LogSheet({ uid, visible, onClose, onSaved }: Props) {
  const today = useToday()
  const key = `wendlow:activity:draft:${uid}`
  const action = useAction({ form: key, shown: visible })
  const draft = useDraft(key, NOTHING, 'activity_sessions', visible)
  const { label, minutes, note } = draft.value
  const day = dayOfWords(draft.value.day, today)
  const [picked, setPicked] = useState<ActivityKind | null>(null)
  const kind = picked ?? draft.value.kind ?? 'gym'
  const type = (part: Partial<Words>) => {
    const words = { label, minutes, note, ...part }
    draft.change({ ...part, day: words.label + words.minutes + words.note ? day : null })
    action.say(null)
  }

  const save = () => {
    const seconds = typedSeconds(minutes)
    if (Number.isNaN(seconds)) return action.say('Minutes should be a number.')
    draft.change({ kind })
    const write = async () => {
      const saved = await draft.save((words, id) => saveSession(uid, id, { ...words, day, kind, seconds }))
      if (saved.state === 'ready') onSaved({ id: saved.value.id, day })
      return saved
    }
    return action.run('save', write, {
      failed: 'Could not save this session. Check your connection and try again.',
      close: onClose,
    })
  }
  return (
    <Sheet
      visible={visible}
      onClose={() => action.busy === null && onClose()}
      error={action.error}
      foot={<PrintedButton label={`Save to ${lastDone(day, today)}`} loading={action.busy !== null} onPress={save} />}
      style={styles.column}
    >
      <SheetTitle text="Log a session" />
      <OtherDay day={day} onToday={() => draft.change({ day: today })} />
      <ScrollRow edge={20} label="What you did">
        {KINDS.map((one) => (
          <Chip
            key={one}
            icon={kindLook(one).icon}
            label={kindLook(one).label}
            selected={one === kind}
            onPress={() => setPicked(one)}
          />
        ))}
      </ScrollRow>
      <TextBox
        value={label}
        placeholder="Name it, like push day"
        maxLength={80}
        onChangeText={(text) => type({ label: text })}
      />
      <ChipRow>
        {MINUTES.map((one) => (
          <Chip
            key={one}
            label={`${one} min`}
            selected={minutes.trim() === String(one)}
            onPress={() => type({ minutes: String(one) })}
          />
        ))}
      </ChipRow>
      <TextBox
        value={minutes}
        placeholder="Or type the minutes"
        keyboardType="decimal-pad"
        maxLength={4}
        onChangeText={(text) => type({ minutes: text })}
      />
      <TextBox
        multiline
        value={note}
        placeholder="How did it feel"
        maxLength={2000}
        onChangeText={(text) => type({ note: text })}
      />
    </Sheet>
  )
}

const styles = StyleSheet.create({
  column: { gap: 12 },
})
