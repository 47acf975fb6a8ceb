import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { excerpt, within } from '@/core/cut-text'
import { dateWords, timeWords } from '@/core/date-words'
import { useToday } from '@/core/day/use-today'
import { parseTime, shiftDay, storedTime } from '@/core/days'
import { uuidv4 } from '@/core/ids'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useUserId } from '@/core/session/session'
import { useOnceAllowed } from '@/features/notifications/use-refused'
import { ButtonRow } from '@/ui/foot'
import { Sheet, SheetBody } from '@/ui/motion-kit'
import { PrintedButton, QuietButton } from '@/ui/notebook-kit'
import { Chip, ChipRow, SheetTitle, Soft, TextBox, TimeChoice, useAction, useLeftNote } from '@/ui/screen-kit'
import { cleanTime, setReminder } from './set-reminder'
import type { TodoLink } from './todo-rules'
import { COPY } from './todo-texts'

const MOST_NAMED = 40
const HOURS = [7, 9, 12, 17, 19, 21]

/** The ids of reminders that nobody was told to be set, by what was asked for: asked once more, it is the same one. */
const unanswered = new Map<string, string>()

type FormProps = {
  /** What the reminder says. */
  title: string
  /** What it is about. */
  link: TodoLink
  /** A day to offer beside today and tomorrow. */
  stepDay?: string | null
  onClose: () => void
}

/** Reminds once of something of another feature, at a day and time. Show it only where `useRemindReady()` says so. */
export function RemindAtTimeSheet({ visible, ...form }: FormProps & { visible: boolean }) {
  return (
    <Sheet bare visible={visible} onClose={form.onClose}>
      <RemindForm {...form} />
    </Sheet>
  )
}

function RemindForm({ title, link, stepDay, onClose }: FormProps) {
  const uid = useUserId()
  const look = useNotebook()
  const today = useToday()
  const tomorrow = shiftDay(today, 1)
  const [id] = useState(uuidv4)
  const [chosen, setChosen] = useState(today)
  const [hour, setHour] = useState<number | null>(null)
  const [text, setText] = useState('')
  const [done, setDone] = useState<string | null>(null)
  // Closed while it is being set, it is found again at work: pressed anew it would be a second reminder.
  const action = useAction({ form: `remind of ${link.id}`, close: onClose })
  useOnceAllowed(action.error === COPY.notifOff, () => action.say(null))
  const noteIfLeft = useLeftNote()

  const isPast = chosen < today
  const day = isPast ? today : chosen
  const time = hour === null ? cleanTime(text) : storedTime(hour, 0)
  const days = [
    { label: COPY.today, value: today },
    { label: COPY.tomorrow, value: tomorrow },
    ...(stepDay && stepDay > tomorrow ? [{ label: dateWords(stepDay, 'weekday'), value: stepDay }] : []),
  ]
  const pick = (part: { day?: string; hour?: number | null; text?: string }) => {
    action.say(null)
    if (part.day) setChosen(part.day)
    if (part.hour !== undefined) setHour(part.hour)
    if (part.text !== undefined) setText(part.text)
  }
  const set = () => {
    const wish = [uid, link.id, day, time].join()
    const sentId = unanswered.get(wish) ?? id
    unanswered.set(wish, sentId)
    return action.run('set', () => setReminder(uid, { id: sentId, title, link, dueOn: day, dueTime: time }), {
      after: () => {
        for (const [one, its] of unanswered) if (its === sentId) unanswered.delete(one)
        const when = `${day === today ? 'today' : day === tomorrow ? 'tomorrow' : 'on that day'} at ${phoneTime(time)}.`
        setDone(`Set. A reminder ${when}`)
        // Another thing's sheet may be open by then.
        noteIfLeft(`Set. A reminder of “${within(excerpt(title, MOST_NAMED) ?? '')}” ${when}`)
      },
    })
  }

  const head = (
    <>
      <SheetTitle text="Remind me at a time" />
      <Text numberOfLines={3} style={face(look, 'regular', 15, { ...styles.title, color: look.inkSoft })}>
        {title}
      </Text>
    </>
  )
  if (done) {
    return (
      <SheetBody foot={<QuietButton label="Close" onPress={onClose} />}>
        {head}
        <Text aria-live="polite" style={face(look, 'semibold', 16, { lineHeight: 22 })}>
          {done}
        </Text>
      </SheetBody>
    )
  }
  const busy = action.busy !== null
  return (
    <SheetBody
      error={action.error}
      foot={
        <ButtonRow>
          <QuietButton label="Not now" disabled={busy} onPress={onClose} />
          <PrintedButton label={busy ? 'Setting…' : 'Remind me'} disabled={!time || busy} onPress={set} />
        </ButtonRow>
      }
    >
      {head}
      <View style={styles.choices}>
        <ChipRow>
          {days.map(({ label, value }) => (
            <Chip key={value} label={label} selected={day === value} onPress={() => pick({ day: value })} />
          ))}
        </ChipRow>
        <TimeChoice
          label={COPY.time}
          hours={HOURS}
          hour={hour}
          write={(at) => phoneTime(storedTime(at, 0))}
          edge={20}
          onHour={(at) => pick({ hour: at, text: '' })}
        />
        <TextBox
          aria-label="A time, like 7:30"
          placeholder="Or type a time, like 7:30"
          value={text}
          onChangeText={(typed) => pick({ hour: null, text: typed })}
          keyboardType="numbers-and-punctuation"
          maxLength={10}
        />
        {text.trim() !== '' && !time && <Soft size={13} text="A time looks like 7:30 or 19:05." />}
      </View>
    </SheetBody>
  )
}

const styles = StyleSheet.create({
  title: { lineHeight: 21, marginTop: 6, marginBottom: 16 },
  choices: { gap: 14 },
})

/** As the phone writes times. */
function phoneTime(time: string | null): string {
  const at = parseTime(time)
  return at ? timeWords(new Date(2000, 0, 1, at.hour, at.minute)) : ''
}
