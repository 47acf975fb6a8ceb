import { useState } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { useNotebook } from '@/core/look/notebook'
import { useUserId } from '@/core/session/session'
import { Sheet, SheetBody } from '@/ui/motion-kit'
import { Chip, PrintedButton } from '@/ui/notebook-kit'
import { ChipRow, DayChips, OtherVersion, SectionLabel, SheetTitle, Soft, Stepper, useAction } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { ALL_DAYS, type HostCheckin, stepTime, timeWords } from './host-rules'
import { CHECKIN_WORDS, type HostDuties, saveCheckin } from './host-store'
import { PostSwitches } from './post-switches'
import { useHostSettings } from './use-host'
import { usePassingChanges } from './use-passing-changes'

const NOTHING: Partial<HostCheckin> = {}

type Props = {
  visible: boolean
  onClose: () => void
  circleId: string
  /** Whether the circle has a shared habit to ask about. */
  hasHabit: boolean
  duties: HostDuties
}

/** For whoever leads a circle: when the host asks who is in. */
export const CheckinSheet = ({ visible, onClose, ...rest }: Props) => (
  <Sheet bare visible={visible} onClose={onClose}>
    <Checkin {...rest} />
  </Sheet>
)

function Checkin({ circleId, hasHabit, duties }: Omit<Props, 'visible' | 'onClose'>) {
  const look = useNotebook()
  const uid = useUserId()
  const settings = useHostSettings(circleId)
  const [isSaved, setIsSaved] = useState(false)

  const key = `wendlow:host:draft:${uid}:${circleId}`
  const action = useAction({ form: `${key}:checkin` })
  const stored = settings.data?.checkin
  // Until it is loaded there is nothing that was changed.
  const form = usePassingChanges(`${key}:${stored ? 'checkin' : 'none'}`, stored ?? NOTHING, action.busy !== null)
  const source = form.changes.source ?? (hasHabit ? stored?.source : 'prompt')
  const value = stored && ({ ...stored, ...form.value, source } as HostCheckin)
  const change = (part: Partial<HostCheckin>) => {
    form.change(part)
    setIsSaved(false)
    action.say(null)
  }
  const write = (_changes: unknown, seen: Partial<HostCheckin>[]) =>
    saveCheckin(circleId, uid, value as HostCheckin, seen)
  const save = () =>
    action.run('save', () => form.save(write, true), { failed: CHECKIN_WORDS, after: () => setIsSaved(true) })

  return (
    <SheetBody
      error={action.error}
      foot={
        value && (
          <View>
            <PrintedButton
              label="Save"
              disabled={value.days.length === 0}
              loading={action.busy === 'save'}
              onPress={save}
            />
            <View aria-live="polite">{isSaved && <Soft text="Saved." style={styles.saved} />}</View>
          </View>
        )
      }
    >
      <SheetTitle text="Daily check in" />
      <Soft
        text="Once a day the Wendlow host posts the check in and names who is in. It never names who isn't, and it stays quiet when everyone is already in."
        style={styles.intro}
      />
      {value ? (
        <>
          <CheckinForm value={value} hasHabit={hasHabit} onChange={change} />
          <OtherVersion
            form={form}
            action={action}
            by="somebody else"
            says={{ time: (time) => (time ? timeWords(time) : '') }}
          />
          <PostSwitches circleId={circleId} offered={duties.posts} settings={settings} />
        </>
      ) : settings.failed ? (
        <LoadError compact title="Couldn't load the check in" onRetry={settings.reload} />
      ) : (
        <ActivityIndicator color={look.inkSoft} style={styles.waiting} />
      )}
    </SheetBody>
  )
}

type FormProps = { value: HostCheckin; hasHabit: boolean; onChange: (part: Partial<HostCheckin>) => void }

function CheckinForm({ value: { enabled, time, days, source }, hasHabit, onChange }: FormProps) {
  return (
    <View>
      <SectionLabel text="Check in" />
      <ChipRow style={styles.part}>
        <Chip label="On" selected={enabled} onPress={() => onChange({ enabled: true })} />
        <Chip label="Off" selected={!enabled} onPress={() => onChange({ enabled: false })} />
      </ChipRow>
      <SectionLabel text="Time, in the circle's time zone" />
      <View style={styles.part}>
        <Stepper
          text={timeWords(time)}
          less="Earlier"
          onLess={() => onChange({ time: stepTime(time, -1) })}
          more="Later"
          onMore={() => onChange({ time: stepTime(time, 1) })}
        />
      </View>
      <SectionLabel text="Days" />
      <View style={styles.part}>
        <DayChips
          value={days}
          everyLabel="Pick at least one day."
          // To the chips no day stands for every day. Here it comes of taking the last one away.
          onChange={(next) => onChange({ days: next.length === 0 && days.length > 1 ? ALL_DAYS : next })}
        />
      </View>
      <SectionLabel text="What it asks" />
      <ChipRow style={styles.part}>
        <Chip
          label="Our habit"
          selected={source === 'habit'}
          disabled={!hasHabit}
          onPress={() => onChange({ source: 'habit' })}
        />
        <Chip label="Today's question" selected={source === 'prompt'} onPress={() => onChange({ source: 'prompt' })} />
      </ChipRow>
      {!hasHabit && <Soft size={13} text="Set a circle habit to check in on it." style={styles.part} />}
    </View>
  )
}

const styles = StyleSheet.create({
  intro: { marginTop: 6, marginBottom: 10 },
  part: { marginBottom: 10 },
  waiting: { marginVertical: 40 },
  saved: { marginTop: 8, textAlign: 'center' },
})
