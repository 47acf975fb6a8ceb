import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { withValue } from '@/core/data/answer'
import { useLoad } from '@/core/data/use-load'
import { dateWords } from '@/core/date-words'
import { useNow, useToday } from '@/core/day/use-today'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { hasPath } from '@/core/paths'
import { useUserId } from '@/core/session/session'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { SkeletonFeed } from '@/ui/motion/press'
import { rise } from '@/ui/motion-kit'
import { Card, HeaderAction, PageHeader } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'
import { Pressable } from '@/ui/pressable'
import { go, goBack, LinkText, SectionLabel, Soft, useAction } from '@/ui/screen-kit'
import { EmptyState } from '@/ui/states'
import { setFadeAsked } from '../routine-flags'
import { daysLabel, partLabel, type Routine } from '../routine-rules'
import { setRemindAt } from '../routines-store'
import { BreakLinks, Resting } from './breaks'
import { sectionsOf } from './home-rules'
import { loadHome, type RoutinesHomeData } from './home-store'
import { RoutineCard } from './routine-card'
import { RoutineRows } from './routine-rows'
import { FirstStarts, MoreStarts } from './starting-points'
import { type StartingPoints, useStartingPoints } from './use-starting-points'
import { WelcomeBack } from './welcome-back'

const FOLLOWS = [
  'routines',
  'routine_steps',
  'routine_runs',
  'routine_run_steps',
  'routine_away',
  'routine_ramadan_times',
] as const

/** Somebody's routines, today's first. */
export default function RoutinesHome() {
  const uid = useUserId()
  const today = useToday()
  const load = useLoad(uid && `routines-home:${uid}:${today}`, () => loadHome(uid, today), FOLLOWS, 'routines')
  const all = load.data?.state === 'ready' ? load.data.value.routines : []
  const starts = useStartingPoints(uid, all, load.reload)
  const routines = all.filter((routine) => !starts.isComing(routine))
  const change = (part: Partial<RoutinesHomeData>) =>
    load.change((now) => withValue(now, (value) => ({ ...value, ...part })))

  return (
    <Page
      header={
        <PageHeader
          title="Routine"
          eyebrow={dateWords(today, 'longDay')}
          onBack={() => goBack('/')}
          right={
            load.data?.state !== 'missing' && (
              <HeaderAction showLabel icon="add" label="New" onPress={() => go('/routine-edit')} />
            )
          }
        />
      }
      load={load}
      failed="Couldn't load your routines"
      waiting={<SkeletonFeed count={2} />}
    >
      {(found) =>
        found.state === 'missing' ? (
          <Card>
            <Soft text="Routines aren't ready on your account yet. They'll appear here soon." />
          </Card>
        ) : routines.length === 0 ? (
          <>
            <Notice starts={starts} />
            <Animated.View entering={rise()}>
              <EmptyState
                icon="sunny-outline"
                title="No routines yet"
                subtitle="A few steps you do together, like your morning."
                action={starts.shown ? undefined : { label: 'Start a routine', onPress: () => go('/routine-edit') }}
              />
              <FirstStarts starts={starts} />
            </Animated.View>
            <WaysOn enters={0} />
            <Private />
          </>
        ) : (
          <Routines uid={uid} today={today} home={{ ...found.value, routines }} starts={starts} change={change} />
        )
      }
    </Page>
  )
}

type Props = {
  uid: string
  today: string
  home: RoutinesHomeData
  starts: StartingPoints
  change: (part: Partial<RoutinesHomeData>) => void
}

function Routines({ uid, today, home, starts, change }: Props) {
  const { routines, runs, runDays, welcomeDay, fades, ramadan } = home
  const action = useAction()
  const aways = home.aways ?? []
  const { due, resting, others } = sectionsOf(routines, aways, today, new Date(useNow()).getHours())
  const shown = due.flatMap((group) => group.routines)
  // What the phone has kept may be of another day.
  const runOf = ({ id }: Routine) => runs.find((run) => run.routineId === id && run.localDate === today) ?? null
  const next = starts.shown ? null : shown.find((routine) => !runOf(routine)?.finishedAt)

  const answerFade = ({ id }: Routine) => {
    void setFadeAsked(id)
    change({ fades: fades.filter((other) => other !== id) })
  }
  const fadeOf = (routine: Routine) =>
    fades.includes(routine.id)
      ? {
          action,
          onKeep: () => answerFade(routine),
          onLet: () =>
            void action.run(routine.id, () => setRemindAt(routine.id, null), {
              failed: "That didn't save. Try again.",
              after: () => answerFade(routine),
            }),
        }
      : null

  return (
    <>
      {welcomeDay && (
        <WelcomeBack
          uid={uid}
          day={welcomeDay}
          today={today}
          routines={routines}
          action={action}
          onClose={() => change({ welcomeDay: null })}
        />
      )}
      <Notice starts={starts} />
      {due.map((group) => (
        <View key={group.part}>
          <SectionLabel text={partLabel(group.part)} />
          {group.routines.map((routine) => (
            <Animated.View key={routine.id} entering={rise(shown.indexOf(routine))}>
              <RoutineCard
                routine={routine}
                run={runOf(routine)}
                runDays={runDays}
                aways={aways}
                today={today}
                primary={routine === next}
                fade={fadeOf(routine)}
              />
            </Animated.View>
          ))}
        </View>
      ))}
      {resting.length > 0 && (
        <Resting routines={resting} aways={aways} today={today} action={action} enters={shown.length} />
      )}
      {others.length > 0 && (
        <>
          <SectionLabel text="Not today" />
          <Animated.View entering={rise(shown.length)}>
            <Card>
              <RoutineRows routines={others} right={({ days }) => daysLabel(days)} />
            </Card>
          </Animated.View>
        </>
      )}
      {home.aways && (
        <BreakLinks
          uid={uid}
          routines={routines.filter((routine) => !resting.includes(routine))}
          aways={aways}
          today={today}
          ramadan={ramadan}
          action={action}
        />
      )}
      <WaysOn enters={shown.length + 1} />
      <MoreStarts starts={starts} enters={shown.length + 3} />
      <Private />
    </>
  )
}

/** What became of a starting point's reminder. */
function Notice({ starts: { notice, closeNotice } }: { starts: StartingPoints }) {
  if (!notice) return null
  return (
    <View style={styles.notice}>
      <Soft text={notice} style={styles.fills} />
      <LinkText label="OK" tone="quiet" onPress={closeNotice} />
    </View>
  )
}

const WAYS = [
  {
    href: '/skincare',
    spoken: 'Open skincare',
    title: 'Skincare',
    words: 'Your products, how your skin feels, and private photos.',
  },
  {
    href: '/routine-month',
    spoken: 'Open look back',
    title: 'Look back',
    words: 'Your month of routines and skin, side by side.',
  },
]

function WaysOn({ enters }: { enters: number }) {
  const look = useNotebook()
  return WAYS.filter(({ href }) => hasPath(href)).map(({ href, spoken, title, words }, place) => (
    <Animated.View key={href} entering={rise(enters + place)}>
      <Pressable
        role="button"
        aria-label={`${spoken}. ${words}`}
        onPress={() => {
          tap()
          go(href)
        }}
        style={({ pressed }) => pressed && styles.pressed}
      >
        <Card style={styles.way}>
          <View style={styles.fills}>
            <Text style={kicker(look)}>{title}</Text>
            <Soft text={words} />
          </View>
          <Icon name="chevron-forward" size={16} color={look.inkFaint} />
        </Card>
      </Pressable>
    </Animated.View>
  ))
}

function Private() {
  const look = useNotebook()
  return (
    <Text style={face(look, 'regular', 12.5, { ...styles.private, color: look.inkSoft, lineHeight: 17 })}>
      Routines are private. Only you can see them.
    </Text>
  )
}

const styles = StyleSheet.create({
  notice: { flexDirection: 'row', alignItems: 'center', gap: 14, marginBottom: 14 },
  fills: { flex: 1, gap: 4 },
  pressed: { opacity: 0.7 },
  way: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  private: { textAlign: 'center', marginTop: 6 },
})
