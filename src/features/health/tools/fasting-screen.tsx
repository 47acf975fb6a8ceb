/*
 * Shows the fasting page in one of its states: not ready, switched off, ready to start, or
 * running, with past fasts below. The profile, the fasts and the heavy-day answer are loaded side
 * by side and joined into one load for the frame. The cards below do their own writes and get the
 * matching `reload`, so what shows next comes from freshly read data, not from state kept here.
 */
import { useToday } from '@/core/day/use-today'
import { shiftDay } from '@/core/days'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useUserId } from '@/core/session/session'
import { showDialog } from '@/platform/dialog'
import { Card, CardHead, PrintedButton } from '@/ui/notebook-kit'
import { ErrorLine, LinkText, useAction } from '@/ui/screen-kit'
import { saveProfile } from '../body-store'
import type { Fast } from '../fasts-store'
import { HealthScreen, NotReady } from '../frame/health-screen'
import { together } from '../frame/together'
import { FAST_AUTO_END_MIN } from '../tool-rules'
import { PastFasts } from './past-fasts'
import { RunningFast } from './running-fast'
import { StartFast } from './start-fast'
import { useBodyProfile, useFasts, useHeavyNow } from './use-tools'

/** A timer for a fast, for those who want one. */
export default function FastingScreen() {
  const uid = useUserId()
  const today = useToday()
  const [profile, fasts, heavy] = [useBodyProfile(uid), useFasts(uid), useHeavyNow(uid)]
  return (
    <HealthScreen title="Fasting" load={together({ profile, fasts, heavy })} failed="Couldn't load your fasts">
      {({ profile: { profile: body, available }, fasts: { open, past, available: hasFasts }, heavy: day }) => {
        // Both parts must exist on the server: the profile holds the switch, and the fasts have a
        // table of their own.
        if (!available || !hasFasts) return <NotReady what="Fasting" />
        // A running fast outweighs the switch. If fasting was turned off meanwhile, the timer
        // stays reachable, so that the fast can still be ended.
        if (!body.fastingOn && !open) return <OffCard uid={uid} reload={profile.reload} />
        // The note about a closed fast looks at the first past one, so `past` must come newest
        // first. The key on the running fast gives a new fast a fresh component, without state
        // left from the one before.
        return (
          <>
            {!open && closedItself(past[0], today) && <ClosedNote />}
            {open ? (
              <RunningFast key={open.id} uid={uid} fast={open} reload={fasts.reload} />
            ) : (
              <StartFast uid={uid} heavy={day.heavy} onRetry={heavy.reload} reload={fasts.reload} />
            )}
            {past.length > 0 && <PastFasts fasts={past} today={today} reload={fasts.reload} />}
            {body.fastingOn && <TurnOff uid={uid} reload={profile.reload} />}
          </>
        )
      }}
    </HealthScreen>
  )
}

/** Only the app itself ends a fast to the second, whichever page or phone it was. */
function closedItself(fast: Fast | undefined, today: string): boolean {
  // Day strings compare in calendar order. With today as 2026-03-04, a fast that ended on
  // 2026-03-03 still gets the note, and one from 2026-03-02 doesn't. An empty list of past fasts
  // arrives as undefined and ends here too.
  if (!fast?.ended_at || !fast.local_date || fast.local_date < shiftDay(today, -1)) return false
  // Needs exact equality, 2160 minutes or 129,600,000 ms. A fast ended by hand one second later
  // doesn't match, so the automatic end must be stored as start plus the limit, not as the time of
  // closing.
  return Date.parse(fast.ended_at) - Date.parse(fast.started_at) === FAST_AUTO_END_MIN * 60_000
}

function ClosedNote() {
  const look = useNotebook()
  return (
    <Card>
      <Text style={face(look, 'medium', 14.5, { lineHeight: 21 })}>
        Your fast closed itself at 36 hours. Be gentle with yourself today, and eat when you are ready.
      </Text>
    </Card>
  )
}

/**
 * `reload` is the profile's, not the fasts': both cards change the switch, and the page picks its
 * state from the profile.
 */
type SwitchProps = { uid: string; reload: () => Promise<void> }

function OffCard({ uid, reload }: SwitchProps) {
  const look = useNotebook()
  // Keyed by user, with the same key as in TurnOff, as both act on one setting.
  const action = useAction({ form: `fasting of ${uid}` })
  const line = face(look, 'regular', 14, { color: look.inkSoft, lineHeight: 20, marginTop: 8 })
  return (
    <Card>
      <CardHead title="Off" />
      <Text style={[line, { marginTop: 0 }]}>
        A simple timer for a fast, if fasting is part of your life. It stays off unless you want it.
      </Text>
      <Text style={line}>
        Fasting is not right for everyone. If you are pregnant, have diabetes, or have lived with an eating disorder,
        check with a doctor first.
      </Text>
      <PrintedButton
        label={action.busy ? 'Turning on' : 'Turn fasting on'}
        disabled={action.busy !== null}
        onPress={() => void action.run('on', () => saveProfile(uid, { fasting_on: true }), { after: reload })}
        style={{ marginTop: 14 }}
      />
      <ErrorLine text={action.error} />
    </Card>
  )
}

function TurnOff({ uid, reload }: SwitchProps) {
  const action = useAction({ form: `fasting of ${uid}` })
  // Opens the dialog and writes nothing itself; the write hangs on the "Turn off" button, so "Keep
  // it" leaves the setting alone.
  const ask = () =>
    showDialog({
      title: 'Turn fasting off?',
      message: 'It leaves your health tools. Past fasts stay on their days.',
      buttons: [
        { text: 'Keep it', style: 'cancel' },
        {
          text: 'Turn off',
          // Changes the switch alone. Past fasts aren't touched, as the message promises.
          onPress: () => void action.run('off', () => saveProfile(uid, { fasting_on: false }), { after: reload }),
        },
      ],
    })
  return (
    <>
      <LinkText tone="quiet" label="Turn fasting off" disabled={action.busy !== null} onPress={ask} />
      <ErrorLine text={action.error} />
    </>
  )
}
