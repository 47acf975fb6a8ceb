import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { KILL_SWITCHES } from '@/core/data/kill-switches'
import { dateWords, timeWords } from '@/core/date-words'
import { createdDay } from '@/core/days'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { can, type StaffMember } from '@/features/safety/my-staff'
import { warn } from '@/ui/haptics'
import { Card, CardHead, QuietButton, Rule } from '@/ui/notebook-kit'
import { ErrorLine, Soft, TextBox, useAction } from '@/ui/screen-kit'
import { confirmAction, LoadError } from '@/ui/states'
import { RAID, setConfig } from './console-store'
import type { Console } from './use-console'

/** Switches features off for everybody, and raid mode on. The phone never turns anything back on. */
export function ControlsCard({ staff, load }: { staff: StaffMember; load: Console['config'] }) {
  return load && <Controls staff={staff} load={load} />
}

function Controls({ staff, load }: { staff: StaffMember; load: NonNullable<Console['config']> }) {
  const mayRaid = can(staff, 'safety.raid_mode')
  const maySwitch = can(staff, 'config.kill_switch')
  const action = useAction()
  const [reason, setReason] = useState('')
  /** What was changed last. */
  const [done, setDone] = useState<string | null>(null)
  const config = load.data?.state === 'ready' ? load.data.value : null

  const change = (key: string, title: string, message: string) => {
    setDone(null)
    if (reason.trim().length < 3) {
      warn()
      return action.say('Write the reason first, in a few words.', key)
    }
    confirmAction(title, message, 'Yes', () => {
      void action.run(key, () => setConfig(key, reason), {
        failed: {
          'staff:mfa_required': 'Turn on two-step sign in first.',
          'staff:session_ended': "You can't change this.",
          'staff:not_allowed': "You can't change this.",
          'config:reason_required': 'Say why, in a few words.',
          'config:reason_too_long': 'Keep the reason under 500 characters.',
          'raid:too_long': 'Raid mode can be on for 24 hours from the phone.',
          'raid:moderator_cannot': 'Only an admin or the owner can change raid mode once it is on.',
          otherwise: "Couldn't change that. Try again.",
        },
        after: () => {
          setReason((now) => (now === reason ? '' : now))
          setDone(key)
          return load.reload()
        },
      })
    })
  }

  /** The card is longer than a small screen: what came of a press stands where it was. */
  const outcome = (key: string) => ({
    busy: action.busy,
    name: key,
    isDone: done === key,
    error: action.errorAt === key ? action.error : null,
  })

  return (
    <Card>
      <CardHead title="Controls" />
      {load.failed && <LoadError compact title="Couldn't load the controls" onRetry={load.reload} />}
      {config && (
        <>
          <TextBox
            aria-label="Reason"
            placeholder="Reason (needed for any change)"
            maxLength={500}
            value={reason}
            onChangeText={setReason}
          />
          {mayRaid && (
            <Switch
              label="Raid mode"
              line={
                config.raid.on && config.raid.until
                  ? `On until ${dateWords(createdDay(config.raid.until), 'shortWeekday')} ${timeWords(new Date(config.raid.until))}`
                  : 'Pauses joins and stranger DMs, holds posts from new accounts'
              }
              button={config.raid.on ? null : 'Turn on'}
              {...outcome(RAID)}
              onPress={() =>
                change(
                  RAID,
                  'Turn on raid mode for 24 hours?',
                  "Joins pause, DMs between strangers pause, and new accounts' posts wait for a check. The owner is told.",
                )
              }
            />
          )}
          {maySwitch &&
            Object.entries(KILL_SWITCHES).map(([key, label]) => {
              const isOff = config.off.includes(key)
              return (
                <Switch
                  key={key}
                  label={label}
                  line={isOff ? 'Off. Turning it back on is done from the desk.' : 'On'}
                  button={isOff ? null : 'Turn off'}
                  {...outcome(key)}
                  onPress={() =>
                    change(
                      key,
                      `Turn off ${label.toLowerCase()}?`,
                      "It stops for everyone until it is turned back on from the desk. People's typed words are kept.",
                    )
                  }
                />
              )
            })}
        </>
      )}
    </Card>
  )
}

type SwitchProps = {
  label: string
  line: string
  /** Null where the phone can't change it. */
  button: string | null
  /** What is being changed, and this one's name among them. */
  busy: string | null
  name: string
  isDone: boolean
  error: string | null
  onPress: () => void
}

function Switch({ label, line, button, busy, name, isDone, error, onPress }: SwitchProps) {
  const look = useNotebook()
  return (
    <>
      <Rule />
      <View style={styles.row}>
        <View style={styles.words}>
          <Text style={face(look, 'semibold', 15, { lineHeight: 21 })}>{label}</Text>
          <Soft text={line} />
        </View>
        {button && (
          <QuietButton
            tone="danger"
            label={button}
            spoken={`${button}: ${label}`}
            saving={busy === name}
            disabled={busy !== null}
            onPress={onPress}
          />
        )}
      </View>
      {isDone && <Soft text="Done. It's in the log." />}
      <ErrorLine text={button && error} />
    </>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  words: { flex: 1 },
})
