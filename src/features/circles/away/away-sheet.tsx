import { useEffect, useEffectEvent, useState } from 'react'
import { StyleSheet } from 'react-native'
import { useChanges } from '@/core/data/use-changes'
import { useToday } from '@/core/day/use-today'
import { shiftDay } from '@/core/days'
import { useUserId } from '@/core/session/session'
import { ButtonRow } from '@/ui/foot'
import { tap } from '@/ui/haptics'
import { Sheet, SheetBody } from '@/ui/motion-kit'
import { Chip, PrintedButton, QuietButton } from '@/ui/notebook-kit'
import { ChipRow, LinkText, OtherVersion, SheetTitle, Soft, TextBox, useAction } from '@/ui/screen-kit'
import type { AwaySpan } from '../page/circle-store'
import { useCircle } from '../page/use-circle'
import { awayWords, currentAway, untilWords } from './away-rules'
import { AWAY_WORDS, type AwayWords, endAway, setAway } from './away-store'

/** How many days after today the last one is; null is for no end. */
const CHOICES = [
  { label: 'Today only', days: 0 },
  { label: '3 days', days: 2 },
  { label: 'A week', days: 6 },
  { label: '2 weeks', days: 13 },
  { label: "Until I'm back", days: null },
]

type Props = { circleId: string; visible: boolean; onClose: () => void }

/** Takes somebody out of a circle for a while, or back into it. */
export function AwaySheet({ circleId, visible, onClose }: Props) {
  const uid = useUserId()
  const today = useToday()
  const circle = useCircle(circleId).data?.circle
  const current = currentAway(circle?.away ?? [], uid, today)
  return (
    <Sheet bare visible={visible} onClose={onClose}>
      <AwayForm
        uid={uid}
        today={today}
        circleId={circleId}
        current={current}
        onClose={onClose}
        circleName={circle?.name ?? 'your circle'}
      />
    </Sheet>
  )
}

type FormProps = {
  uid: string
  today: string
  circleId: string
  circleName: string
  current: AwaySpan | null
  onClose: () => void
}

function AwayForm({ uid, today, circleId, circleName, current, onClose }: FormProps) {
  const key = `wendlow:away:draft:${uid}:${circleId}`
  const action = useAction({ form: key })
  const [chosen, setChosen] = useState<(typeof CHOICES)[number] | null>(null)
  /** It stays on the phone when the sheet is closed without saving. */
  const form = useChanges(key, { note: current?.note ?? '' })
  const busy = action.busy !== null
  /** One that was emptied and not saved would look at the next opening as if the circle read none. */
  const leave = useEffectEvent(() => {
    if (!busy && !form.value.note.trim()) void form.drop()
  })
  useEffect(() => () => leave(), [])

  const until = chosen && (chosen.days === null ? null : shiftDay(today, chosen.days))
  const write = (_changes: unknown, seen: Partial<AwayWords>[]) =>
    setAway(uid, circleId, today, { until, note: form.value.note }, seen)
  const save = () => action.run('save', () => form.save(write, true), { failed: AWAY_WORDS, close: onClose })
  const back = async () => {
    tap()
    const end = () => endAway(uid, circleId, today)
    if (await action.run('back', end, { failed: AWAY_WORDS, close: onClose })) await form.drop()
  }
  return (
    <SheetBody
      error={action.error}
      foot={
        <ButtonRow>
          <QuietButton label="Cancel" disabled={busy} onPress={onClose} />
          <PrintedButton
            label={current ? 'Change it' : "I'm away"}
            loading={action.busy === 'save'}
            disabled={busy || !chosen}
            onPress={save}
          />
        </ButtonRow>
      }
    >
      <SheetTitle text={`${current ? awayWords(current, today) : 'Away'} from ${circleName}`} />
      <Soft
        text="Take the time you need. Your away days don't count against the circle's run, the host leaves you out of its check in, and nobody nudges you. The circle sees you're away."
        style={styles.line}
      />
      <ChipRow>
        {CHOICES.map((choice) => (
          <Chip
            key={choice.label}
            label={choice.label}
            selected={choice === chosen}
            onPress={() => setChosen(choice === chosen ? null : choice)}
          />
        ))}
      </ChipRow>
      {chosen && <Soft text={endLine(until, today)} style={styles.until} />}
      <TextBox
        aria-label="A note for the circle, optional"
        placeholder="A note for the circle, if you like"
        maxLength={80}
        editable={!busy}
        value={form.value.note}
        onChangeText={(note) => form.change({ note })}
        style={styles.note}
      />
      <OtherVersion form={form} action={action} says={{ note: true }} style={styles.other} />
      {current && <LinkText label="I'm back now" disabled={busy} onPress={back} style={styles.back} />}
    </SheetBody>
  )
}

function endLine(until: string | null, today: string): string {
  if (until === null) return 'Away until you come back.'
  return until === today ? 'Away today.' : `Away until ${untilWords(until, today)}.`
}

const styles = StyleSheet.create({
  line: { marginTop: 8, marginBottom: 16 },
  until: { marginTop: 12 },
  note: { marginTop: 16 },
  other: { marginTop: 10 },
  back: { marginTop: 18, marginBottom: 4 },
})
