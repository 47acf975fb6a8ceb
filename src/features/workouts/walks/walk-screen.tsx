import { StyleSheet, View } from 'react-native'
import { useLoad } from '@/core/data/use-load'
import { useNow } from '@/core/day/use-today'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { grouped } from '@/core/numbers'
import { useUserId } from '@/core/session/session'
import { lastWeightKg } from '@/features/health/series/load-series'
import { useShowCalories } from '@/features/health/use-show-calories'
import { showDialog } from '@/platform/dialog'
import { OutOfForm } from '@/ui/fields-shut'
import { Card, PageHeader, PrintedButton } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'
import { go, LinkText, Soft } from '@/ui/screen-kit'
import { estimateKcal, formatDuration, formatPace, paceMinPerKm } from './geometry'
import { Km } from './km'
import type { LiveWalk, WalkState } from './live-walk'
import { RouteMap } from './route-map'
import { Stat, Stats } from './stat'
import { useWalk } from './use-walk'
import { useWidth } from './use-width'

/** Measures a walk while it is walked, and saves it. */
export default function WalkScreen() {
  const uid = useUserId()
  const look = useNotebook()
  const { walk, state } = useWalk(uid)
  const { status, track, notice, unsaved } = state
  const isRunning = status === 'running'
  const points = track.points.length
  return (
    <Page
      header={<PageHeader title="Walk" />}
      // Within reach of a thumb, whatever the map takes of the screen.
      foot={<MainButton walk={walk} state={state} />}
      error={state.error}
    >
      <Card style={styles.distance}>
        <Text role="heading" aria-level={2} style={kicker(look)}>
          Distance
        </Text>
        <Km metres={track.metres} />
        <Text style={face(look, 'regular', 12.5, { ...styles.measured, color: look.inkSoft })}>
          measured by GPS, not estimated
        </Text>
      </Card>
      {(isRunning || points > 1) && <LiveMap state={state} />}
      <Figures state={state} />
      <Energy uid={uid} metres={track.metres} />
      {isRunning && <Signal accuracy={state.accuracy} />}
      {unsaved && status === 'idle' && (
        <LinkText
          label="Discard this walk"
          icon="trash-outline"
          tone="danger"
          onPress={() => askDiscard(walk)}
          style={styles.link}
        />
      )}
      {notice && !isRunning && (
        <Text aria-live="polite" style={face(look, 'medium', 13.5, { ...styles.notice, color: look.green })}>
          {notice}
        </Text>
      )}
      <Soft
        size={13}
        text="Keeps counting with the screen off. Steps are saved with the walk when you finish."
        style={styles.about}
      />
      {!isRunning && (
        <OutOfForm>
          <LinkText label="Your walks" icon="map-outline" onPress={() => go('/walks')} style={styles.link} />
        </OutOfForm>
      )}
    </Page>
  )
}

function LiveMap({ state: { status, track } }: { state: WalkState }) {
  const { width, onLayout } = useWidth()
  const points = track.points.length
  const caption = points > 1 ? `Your route on the map, ${points} points` : 'Your route appears once the signal settles'
  return (
    <View style={styles.map} onLayout={onLayout}>
      <RouteMap fixes={track.points} width={width} height={240} live={status === 'running'} />
      <Soft size={13} text={caption} />
    </View>
  )
}

function Figures({ state }: { state: WalkState }) {
  // Only the figures are drawn anew each second, and only while time runs.
  return state.status === 'running' ? <Running state={state} /> : <Figured state={state} elapsed={state.elapsed} />
}

const Running = ({ state }: { state: WalkState }) => (
  <Figured state={state} elapsed={Math.max(0, useNow(1000) - state.startedAt)} />
)

function Figured({ state: { steps, track }, elapsed }: { state: WalkState; elapsed: number }) {
  return (
    <Stats>
      <Stat icon="footsteps-outline" label="Steps" value={steps > 0 ? grouped(steps) : 'None'} />
      <Stat icon="time-outline" label="Time" value={formatDuration(elapsed)} />
      <Stat icon="speedometer-outline" label="Pace" value={formatPace(paceMinPerKm(track.metres, elapsed))} />
    </Stats>
  )
}

function Energy({ uid, metres }: { uid: string; metres: number }) {
  const { shows } = useShowCalories(uid)
  const weight = useLoad(shows ? `latest-weight:${uid}` : null, () => lastWeightKg(uid))
  const kcal = shows ? estimateKcal(metres, weight.data) : null
  if (kcal === null) return null
  return <Soft size={13} text={`Roughly ${kcal} kcal, estimated from your last logged weight`} style={styles.energy} />
}

/** Above this the signal is called weak, though it still counts. */
const WEAK_M = 20

function Signal({ accuracy }: { accuracy: WalkState['accuracy'] }) {
  const look = useNotebook()
  const metres = Math.round(accuracy ?? 0)
  const isWeak = accuracy === undefined || metres > WEAK_M
  const words = accuracy === null ? 'good signal' : `${isWeak ? 'weak' : 'good'} signal, ${metres}m accuracy`
  return (
    <View style={styles.signal}>
      <View style={[styles.dot, { backgroundColor: isWeak ? look.amber : look.green }]} />
      <Soft size={13} text={accuracy === undefined ? 'waiting for GPS' : words} />
    </View>
  )
}

function MainButton({ walk, state: { status, unsaved } }: { walk: LiveWalk; state: WalkState }) {
  const busy = status === 'asking' || status === 'saving'
  const button =
    status === 'running' || (status === 'saving' && !unsaved)
      ? ({ once: true, label: 'Finish walk', icon: 'stop', onPress: walk.finish } as const)
      : unsaved
        ? ({ label: 'Save walk', icon: 'cloud-upload-outline', onPress: walk.retrySave } as const)
        : ({ once: true, label: 'Start walk', icon: 'walk', onPress: walk.start } as const)
  // Each is a button of its own: a second tap would end the walk that it has just begun, or begin another.
  return <PrintedButton key={button.label} {...button} loading={busy} />
}

const askDiscard = (walk: LiveWalk) =>
  showDialog({
    title: 'Discard this walk?',
    message: 'It has not saved, so it will be gone.',
    buttons: [
      { text: 'Keep it', style: 'cancel' },
      { text: 'Discard', style: 'destructive', onPress: walk.discard },
    ],
  })

const styles = StyleSheet.create({
  distance: { alignItems: 'center' },
  measured: { lineHeight: 17, textAlign: 'center' },
  map: { gap: 8, marginBottom: 14 },
  energy: { marginBottom: 12 },
  signal: { flexDirection: 'row', alignItems: 'center', gap: 8, marginBottom: 12 },
  dot: { width: 8, height: 8, borderRadius: 4 },
  link: { marginBottom: 14 },
  notice: { lineHeight: 19, marginBottom: 14 },
  about: { marginBottom: 14 },
})
