import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { Answer } from '@/core/data/answer'
import type { Shown } from '@/core/data/loads'
import { useChanges } from '@/core/data/use-changes'
import type { Load } from '@/core/data/use-load'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useShutsForm } from '@/ui/fields-shut'
import { Card, CardHead, Chip, QuietButton, Rule } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { type Action, ChipRow, ErrorLine, OtherVersion, TextBox, useAction } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import {
  type HabitExtras,
  habitExtrasAvailable,
  keepSmall,
  PAUSE_CHOICES,
  pausedLine,
  pauseHabit,
  resumeHabit,
  SMALL_MAX,
  saveSmallVersion,
  welcomeBack,
} from '../kinds-store'
import { useTicks } from '../use-ticks'

const FAILED = { failed: "That didn't save. Check your connection and try again." }
const NONE: HabitExtras = { smallVersion: null, pausedFrom: null, pausedUntil: null, kind: 'do', targetCount: null }

type Props = {
  uid: string
  habitId: string
  today: string
  /** What is said of today. */
  status: string | null
  load: Load<Shown<Answer<Map<string, HabitExtras>>>>
  /** Today was just kept. */
  onKept: () => void
}

/** Two ways to go on in bad times: less of the habit, or a pause. */
export function HabitExtrasCard({ uid, habitId, today, status, load, onKept }: Props) {
  const look = useNotebook()
  const action = useAction()
  // The list of habits hears of it as of a tick there.
  const ticks = useTicks(uid, { ...FAILED, written: () => {} })
  const found = load.data
  // Until the server has shown some, nothing speaks of them.
  if (found?.state === 'missing' || (!found && !habitExtrasAvailable())) return null
  if (!found) {
    return (
      <Card>
        <CardHead title="On a hard day" />
        <LoadError compact onRetry={load.reload} />
      </Card>
    )
  }
  const extras = found.value.get(habitId) ?? NONE
  const paused = pausedLine(extras, today)
  const save = () => ticks.tick(habitId, today, status === 'skipped', () => keepSmall(uid, habitId, today))
  const keep = () => action.run('keep', save, { ...FAILED, after: onKept })
  return (
    <Card>
      <CardHead title="On a hard day" />
      <View style={styles.part}>
        {!paused && welcomeBack(extras, today) && (
          <Text style={face(look, 'semibold', 15, { lineHeight: 21 })}>Welcome back. Pick it up wherever you are.</Text>
        )}
        <SmallVersion
          uid={uid}
          habitId={habitId}
          small={extras.smallVersion}
          keeping={action}
          onKeep={status === 'done' || paused ? undefined : keep}
        />
      </View>
      <Rule />
      <View style={styles.last}>
        <Pause habitId={habitId} today={today} paused={paused} action={action} reload={load.reload} />
        <ErrorLine text={action.error} />
      </View>
    </Card>
  )
}

type SmallProps = {
  uid: string
  habitId: string
  small: string | null
  keeping: Action
  /** Keeps today with the small version, where it can. */
  onKeep?: () => void
}

function SmallVersion({ uid, habitId, small, keeping, onKeep }: SmallProps) {
  const look = useNotebook()
  const [editing, setEditing] = useState(false)
  const key = `wendlow:habit:small:draft:${uid}:${habitId}`
  const action = useAction({ form: key })
  const form = useChanges(key, { small: small ?? '' })
  const text = form.value.small
  const busy = action.busy !== null

  const save = () =>
    action.run('small', () => form.save((_changes, seen) => saveSmallVersion(habitId, { small: text }, seen)), {
      ...FAILED,
      close: () => setEditing(false),
    })
  const cancel = () => {
    void form.drop()
    action.say(null)
    setEditing(false)
  }

  if (small && !editing && text.trim() === small) {
    return (
      <>
        <Pressable
          role="button"
          aria-label={`The small version: ${small}. Change it`}
          onPress={() => setEditing(true)}
          style={({ pressed }) => [styles.small, pressed && styles.pressed]}
        >
          <Text style={face(look, 'semibold', 15.5, { lineHeight: 22 })}>{small}</Text>
          <Text style={face(look, 'regular', 13, { lineHeight: 18, color: look.inkSoft })}>Tap to change</Text>
        </Pressable>
        {onKeep && (
          <QuietButton
            label="Kept the small version today"
            icon="checkmark"
            loading={keeping.busy === 'keep'}
            disabled={keeping.busy !== null}
            onPress={onKeep}
            style={styles.start}
          />
        )}
      </>
    )
  }
  return (
    <>
      <Text style={face(look, 'regular', 15, { lineHeight: 21 })}>
        A smaller version for days when the whole thing is too much. Keeping it still counts.
      </Text>
      <TextBox
        aria-label="The small version"
        placeholder="1 page, or 5 minutes"
        maxLength={SMALL_MAX}
        autoFocus={editing}
        editable={!busy}
        value={text}
        onChangeText={(typed) => form.change({ small: typed })}
      />
      <OtherVersion form={form} action={action} says={{ small: true }} />
      {(editing || text.trim() !== (small ?? '')) && (
        <View style={styles.buttons}>
          {(editing || small) && <QuietButton label="Cancel" disabled={busy} onPress={cancel} />}
          <QuietButton label="Save" loading={busy} onPress={save} />
        </View>
      )}
      <ErrorLine text={action.error} />
    </>
  )
}

type PauseProps = {
  habitId: string
  today: string
  /** Until when, in words. */
  paused: string | null
  action: Action
  reload: () => Promise<void>
}

function Pause({ habitId, today, paused, action, reload }: PauseProps) {
  const look = useNotebook()
  const [days, setDays] = useState<number | null>(null)
  const chosen = PAUSE_CHOICES.find((choice) => choice.days === days)
  const busy = action.busy !== null
  useShutsForm(busy)
  const words = (text: string) => <Text style={face(look, 'regular', 15, { lineHeight: 21 })}>{text}</Text>

  const resume = () => action.run('resume', () => resumeHabit(habitId, today), { ...FAILED, after: reload })
  const pause = (length: number) =>
    action.run('pause', () => pauseHabit(habitId, today, length), {
      ...FAILED,
      close: () => setDays(null),
    })

  if (paused) {
    return (
      <>
        <Text style={face(look, 'semibold', 15.5, { lineHeight: 22 })}>{paused}</Text>
        {words("Paused days don't count either way. Everything before is kept.")}
        <QuietButton
          label="Resume now"
          loading={action.busy === 'resume'}
          disabled={busy}
          onPress={resume}
          style={styles.start}
        />
      </>
    )
  }
  return (
    <>
      {words("Away, ill, or need a break? Pause it. Paused days don't count either way.")}
      <ChipRow>
        {PAUSE_CHOICES.map((choice) => (
          <Chip
            key={choice.days}
            label={choice.label}
            selected={choice.days === days}
            onPress={() => setDays(choice.days === days ? null : choice.days)}
          />
        ))}
      </ChipRow>
      {chosen && (
        <QuietButton
          label={`Pause from today for ${chosen.label.toLowerCase()}`}
          loading={action.busy === 'pause'}
          disabled={busy}
          onPress={() => pause(chosen.days)}
          style={styles.start}
        />
      )}
    </>
  )
}

const styles = StyleSheet.create({
  part: { gap: 12, marginBottom: 4 },
  last: { gap: 12, marginTop: 4 },
  small: { borderRadius: 8 },
  pressed: { opacity: 0.6 },
  start: { alignSelf: 'flex-start' },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
})
