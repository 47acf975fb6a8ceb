import { router } from 'expo-router'
import { type ComponentRef, useCallback, useEffect, useRef, useState } from 'react'
import { type ScrollView, StyleSheet, View } from 'react-native'
import { useLoad } from '@/core/data/use-load'
import { useOutbox, useWithSent } from '@/core/data/use-outbox'
import { onTickUndone, tellMeasured } from '@/core/day/measured'
import { useToday } from '@/core/day/use-today'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useUserId } from '@/core/session/session'
import { useParams } from '@/core/use-params'
import { useVisit } from '@/core/use-visit'
import { Gliding } from '@/ui/motion/gliding'
import { Card, Chip, HeaderAction, PageHeader, SkeletonCard } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'
import { LoadNotice } from '@/ui/page-frame'
import { PlacedCards } from '@/ui/placed-cards'
import { Landing } from '@/ui/screen/landing'
import { opening } from '@/ui/screen/open-path'
import { ErrorLine, ScrollRow, SectionLabel, UndoLine, useAction } from '@/ui/screen-kit'
import { EmptyState, LoadError } from '@/ui/states'
import { FeelChips } from '../feel-chips'
import { loadAgain, removeSession } from '../quick-log'
import { withWaitingSessions } from '../waiting-sessions'
import { stepsOf } from './activity-rules'
import { loadSessionsOn, loadStepsOn } from './activity-store'
import { LogSheet } from './log-sheet'
import { SessionCard } from './session-card'
import { StepsCard } from './steps-card'
import { WayCard } from './way-card'

/** What of the page is in view above what was just saved. */
const ABOVE_SAVED = 120

/** Everything that moves: what was done today, and the ways to do or write down more. */
export default function ActivityScreen() {
  const uid = useUserId()
  const today = useToday()
  const sessions = useLoad(
    `activity:${uid}:${today}`,
    async () => {
      const read = Date.now()
      return { ...(await loadSessionsOn(uid, today)), read }
    },
    ['activity_sessions'],
    `activity:${today}`,
  )
  const steps = useLoad(
    `activity-steps:${uid}:${today}`,
    () => loadStepsOn(uid, today),
    ['health_metrics'],
    `activity-steps:${today}`,
  )
  const [log, setLog] = useState({ open: false, opening: 0 })
  const [adding, setAdding] = useState<'never' | 'open' | 'closed'>('never')
  const [justSaved, setJustSaved] = useState<{ id: string; day: string } | null>(null)
  const [ruled, setRuled] = useState(false)
  useEffect(() => onTickUndone(() => setRuled(false)), [])
  const page = useRef<ComponentRef<typeof ScrollView>>(null)

  const done = sessions.data?.state === 'ready' ? sessions.data.value : null
  const failed = sessions.failed && !done
  const shown = withWaitingSessions(done ?? [], useWithSent(uid, useOutbox(uid).items, sessions.data?.read), today)
  const isKnown = (done || failed) && (steps.data || steps.failed)
  const openLog = useCallback(() => setLog(({ opening }) => ({ open: true, opening: opening + 1 })), [])
  useAsked('log', openLog)
  useAsked('quick', () => setAdding('open'))

  const saved = (session: { id: string; day: string }) => {
    setJustSaved(session)
    void tellMeasured(uid).then((ticked) => ticked > 0 && setRuled(true))
  }
  const refresh = () => Promise.all([sessions.refresh(), steps.reload()])
  return (
    <Page
      header={
        <PageHeader
          title="Activity"
          right={!failed && <HeaderAction showLabel icon="add" label="Log a session" onPress={openLog} />}
        />
      }
      ref={page}
      refreshing={sessions.refreshing}
      onRefresh={refresh}
    >
      <View style={styles.ways}>
        <WayCard
          main
          icon="walk"
          title="Start a walk"
          line="Real distance from GPS, counts with the screen off"
          href="/walk"
        />
        <WayCard
          main
          icon="barbell"
          title="Log a workout"
          line="Sets, reps and weight, with your last session shown"
          href="/workout"
        />
        {!failed && <Quick uid={uid} onAdd={() => setAdding('open')} />}
        <WayCard
          icon="nutrition"
          title="Log what you ate"
          line="By meal, with the numbers filled in where they are known"
          href="/food"
        />
        <WayCard
          icon="heart-outline"
          title="Health"
          line="Steps, sleep, heart and weight, with your week"
          href="/health"
        />
        <View style={styles.tiles}>
          <WayCard
            tile
            icon="map-outline"
            title="Your walks"
            line="Every route, on the map"
            href="/walks"
            style={styles.tile}
          />
          <WayCard
            tile
            icon="barbell-outline"
            title="Your workouts"
            line="Sets, bests, repeat one"
            href="/workouts"
            style={styles.tile}
          />
        </View>
      </View>
      <StepsCard steps={isKnown ? stepsOf(steps.data, shown) : null} />
      {ruled && <RuleNote />}
      {justSaved && (
        <JustSaved
          key={justSaved.id}
          sessionId={justSaved.id}
          isToday={justSaved.day === today}
          onPlace={(y) => page.current?.scrollTo({ y: y - ABOVE_SAVED, animated: true })}
        />
      )}
      <SectionLabel text="Today's sessions" />
      <LoadNotice load={sessions} failed="Couldn't load today's sessions" />
      {failed && (
        <View style={styles.note}>
          <LoadError compact title="Couldn't load today's sessions" onRetry={sessions.reload} />
        </View>
      )}
      {!failed && !done && <SkeletonCard height={90} />}
      {done && shown.length === 0 && (
        <EmptyState
          icon="barbell-outline"
          title="Nothing logged yet"
          subtitle="Add a gym session, a stretch, a routine. Anything you did today that is worth remembering."
          action={{ label: 'Log a session', onPress: openLog }}
        />
      )}
      {shown.map((session) => (
        <SessionCard key={session.id} session={session} />
      ))}
      <LogSheet
        key={log.opening}
        uid={uid}
        visible={log.open}
        onClose={() => setLog(({ opening }) => ({ open: false, opening }))}
        onSaved={saved}
      />
      {adding !== 'never' && (
        <PlacedCards
          place="add to today"
          facts={{ visible: adding === 'open', onClose: () => setAdding('closed') }}
          order={[]}
        />
      )}
    </Page>
  )
}

/** What a link asks to be opened, once: the address forgets it. */
function useAsked(name: 'log' | 'quick', open: () => void) {
  const asked = useParams<{ log?: string; quick?: string }>()[name] === '1'
  useVisit(
    useCallback(() => {
      if (!asked) return
      open()
      // The screen that opens the app is there a moment before the router can change its address.
      const forget = setTimeout(() => router.setParams({ log: undefined, quick: undefined }))
      return () => clearTimeout(forget)
    }, [asked, open]),
  )
}

const AGAIN_FOLLOWS = ['activity_sessions', 'activity_exercises'] as const

/** Whatever can be added in a tap, and the last workouts to do again: in one line, which pushes nothing away as they come. */
function Quick({ uid, onAdd }: { uid: string; onAdd: () => void }) {
  const load = async () => (await loadAgain(uid)) ?? Promise.reject()
  const again = useLoad(`again:${uid}`, load, AGAIN_FOLLOWS, 'again')
  return (
    <ScrollRow edge={18} label="Add to today">
      <Chip icon="add" label="Add to today" onPress={onAdd} />
      {again.data?.workouts.map(({ id, label }) => {
        const repeat = opening(`/workout?repeat=${id}`)
        return repeat && <Chip key={id} icon="repeat" label={label?.trim() || 'Last workout'} onPress={repeat} />
      })}
    </ScrollRow>
  )
}

function RuleNote() {
  const look = useNotebook()
  return (
    <Gliding aria-live="polite" style={styles.note}>
      <Text style={face(look, 'medium', 13.5, { color: look.green, lineHeight: 19 })}>
        Your rule ticked a habit for today. Undo it on the habit if that is wrong.
      </Text>
    </Gliding>
  )
}

type SavedProps = {
  sessionId: string
  isToday: boolean
  /** Told once where on the page it stands. */
  onPlace: (y: number) => void
}

/** Below all the ways to do more: whoever has just saved something is taken there. */
function JustSaved({ sessionId, isToday, onPlace }: SavedProps) {
  const action = useAction()
  const [isGone, setGone] = useState(false)
  const undo = () =>
    void action.run('undo', () => removeSession(sessionId), {
      failed: 'Could not undo it. Check your connection and try again.',
      feel: 'tap',
      after: () => setGone(true),
    })
  return (
    <Landing onPlace={onPlace}>
      <Card style={styles.saved}>
        <UndoLine
          text={isGone ? 'Taken back.' : isToday ? 'Saved to today.' : 'Saved to yesterday.'}
          label={action.busy ? 'Undoing' : 'Undo'}
          disabled={action.busy !== null}
          onUndo={isGone ? null : undo}
        />
        <ErrorLine text={action.error} />
        {!isGone && <FeelChips sessionId={sessionId} />}
      </Card>
    </Landing>
  )
}

const styles = StyleSheet.create({
  ways: { gap: 10, marginBottom: 10 },
  tiles: { flexDirection: 'row', gap: 10 },
  tile: { flex: 1 },
  note: { marginBottom: 14 },
  saved: { gap: 10 },
})
