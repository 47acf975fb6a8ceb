import { StyleSheet, View } from 'react-native'
import { useNow } from '@/core/day/use-today'
import { Card, CardHead } from '@/ui/notebook-kit'
import { useAction } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { BAD_TARGET, endFast, type Fast, startFast } from '../fasts-store'
import { together } from '../frame/together'
import { formatMinutes } from '../health-rules'
import { goToBed, type SleepLog, wakeUp } from '../nights-store'
import { fastingLine, inBedWords, waterLine } from '../tool-rules'
import { hasArrived } from '../tool-writes'
import { ROW, ToolRow } from './tool-row'
import { useBodyProfile, useFasts, useHeavyDay, useOpenNight, useTap } from './use-tools'
import { useWater } from './use-water'

/** The small tools at a glance, most of them with the tap that they are mostly opened for. */
export function ToolsCard({ uid }: { uid: string }) {
  const action = useAction()
  const glass = useAction({ form: `glass of ${uid}`, shown: false })
  const water = useWater(uid)
  const [profile, night, fasts, heavy] = [useBodyProfile(uid), useOpenNight(uid), useFasts(uid), useHeavyDay(uid)]
  const tools = together({ water: water.load, profile, night, fasts, heavy })
  const known = tools.data?.water.available ? tools.data : null
  const { showBmi = false, fastingOn = false, glassMl = 0 } = known?.profile.profile ?? {}
  const drunk = known?.water.logs.reduce((sum, { ml }) => sum + ml, 0) ?? 0
  const drink = () => void action.run('water', () => water.pour(glassMl, drink))
  const isFailed = tools.failed && !(tools.data && tools.savedAt)

  return (
    <Card>
      <CardHead title="Tools" />
      {isFailed && <LoadError compact onRetry={tools.reload} />}
      <View style={!isFailed && styles.rows}>
        {/* Their room is kept, or the page would jump a moment after it was opened. */}
        {!tools.data && !tools.failed && <View style={{ height: 3 * ROW }} />}
        {known && (
          <>
            <ToolRow
              icon="water-outline"
              title="Water"
              state={waterLine(drunk, glassMl)}
              href="/health/water"
              action={{
                label: 'A glass',
                // A glass that is being given another size has that.
                busy: action.busy === 'water' || glass.busy !== null,
                onPress: drink,
              }}
              error={action.error}
            />
            <SleepRow uid={uid} open={known.night.open} reload={night.reload} />
            <FastingRow
              uid={uid}
              fasts={known.fasts}
              isOn={fastingOn}
              mayStart={known.heavy.heavy === false}
              reload={fasts.reload}
            />
          </>
        )}
        <ToolRow
          icon="leaf-outline"
          title="Breathe"
          state="A slow breath, or a few quiet minutes"
          href="/health/breathe"
        />
        {known?.heavy.heavy === false && (
          <ToolRow
            icon="body-outline"
            title="BMI"
            state={showBmi ? 'Your number, only for you' : 'Off unless you want it'}
            href="/health/bmi"
          />
        )}
      </View>
    </Card>
  )
}

/**
 * A tap is at work until the card shows what it has done: the next one would be refused. What was refused has often been done
 * on another phone, and the card then shows how it stands there.
 */
type RowProps = { uid: string; reload: () => Promise<unknown> }

function SleepRow({ uid, open, reload }: RowProps & { open: SleepLog | null }) {
  const now = useNow()
  const hour = new Date(now).getHours()
  const action = useTap(uid, 'nights')
  const error = hasArrived(action, ['bed', 'wake'], open !== null) ? null : action.error
  const row = { title: 'Sleep log', href: '/health/sleep', error }
  const key = open ? 'wake' : 'bed'
  const run = async (write: () => Promise<string | null>) => {
    if (!(await action.run(key, write, { after: reload }))) await reload()
  }
  const busy = action.busy !== null
  if (open) {
    const wake = () => run(async () => (await wakeUp(open)).error)
    return (
      // Another button than that of the evening: a second tap would end the night that it has just begun.
      <ToolRow
        key={key}
        {...row}
        icon="sunny-outline"
        state={inBedWords(open.bed_at, now)}
        action={{ once: true, label: "I'm up", busy, onPress: wake }}
      />
    )
  }
  return (
    <ToolRow
      key={key}
      {...row}
      icon="moon-outline"
      state={hour >= 18 || hour < 4 ? 'Tap when you go to bed' : 'Bedtime and waking, two taps'}
      action={{ once: true, label: 'Going to bed', busy, onPress: () => run(() => goToBed(uid)) }}
    />
  )
}

type FastingProps = RowProps & { fasts: { open: Fast | null; past: Fast[] }; isOn: boolean; mayStart: boolean }

function FastingRow({ uid, fasts: { open, past }, isOn, mayStart, reload }: FastingProps) {
  const now = useNow()
  const action = useTap(uid, 'fasts')
  const arrived = hasArrived(action, ['start', 'end'], open !== null)
  // A length is typed on its own page.
  const error = arrived || action.error === BAD_TARGET ? null : action.error
  const row = { icon: 'timer-outline', title: 'Fasting', href: '/health/fasting', error } as const
  const key = open ? 'end' : 'start'
  const run = async (write: () => Promise<string | null>) => {
    if (!(await action.run(key, write, { after: reload }))) await reload()
  }
  const busy = action.busy !== null
  if (open) {
    const minutes = Math.max(0, Math.floor((now - Date.parse(open.started_at)) / 60_000))
    const end = () => run(() => endFast(open.id))
    return (
      <ToolRow
        key={key}
        {...row}
        state={fastingLine(minutes)}
        action={{ once: true, label: 'End', busy, onPress: end }}
      />
    )
  }
  if (!isOn) return <ToolRow {...row} state="Off. Turn it on if you fast." />
  if (!mayStart) return null
  const target = past[0]?.target_min ?? null
  return (
    <ToolRow
      key={key}
      {...row}
      state={target === null ? 'Start a fast' : `Start, as last time: ${formatMinutes(target)}`}
      action={{ once: true, label: 'Start', busy, onPress: () => run(() => startFast(uid, target)) }}
    />
  )
}

const styles = StyleSheet.create({ rows: { marginTop: -8 } })
