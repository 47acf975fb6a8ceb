import { type ReactNode, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { useBegunDay } from '@/core/day/use-opened-day'
import { useNow } from '@/core/day/use-today'
import { useUserId } from '@/core/session/session'
import { moodValence } from '@/features/moods/mood-rules'
import { rise } from '@/ui/motion-kit'
import { Card, HeaderAction, QuietButton } from '@/ui/notebook-kit'
import { PlacedCards } from '@/ui/placed-cards'
import { LoadError } from '@/ui/states'
import { HealthScreen } from '../frame/health-screen'
import { openHcSettings } from '../health-connect'
import type { MetricKey } from '../health-rules'
import type { HubData } from '../series/types'
import { ToolsCard } from '../tools/tools-card'
import { ActiveCard } from './active-card'
import { ConnectCard } from './connect-card'
import { CopiesCard } from './copies-card'
import { EntrySheet } from './entry-sheet'
import { GoalsSheet } from './goals-sheet'
import { HeartCard, SleepCard, StepsCard, WeightCard } from './number-cards'
import { Line } from './pieces'
import { useHub } from './use-hub'
import { WeekCard } from './week-card'
import { WorkoutsCard } from './workouts-card'

const ticksLine = (count: number) =>
  count === 1
    ? 'Your rule ticked a habit for you. Undo it on the habit if that is wrong.'
    : `Your rules ticked ${count} habits for you. Undo any on the habit.`

/** `day` is the one that was chosen for it. */
type Entry = { metric: MetricKey; day: string | null; visible: boolean; opening: number }

/** A person's own numbers of the day and the week, wherever they come from. */
export default function HealthHubScreen() {
  const uid = useUserId()
  const hub = useHub(uid)
  const { data } = hub.load
  const [entry, setEntry] = useState<Entry>({ metric: 'steps', day: null, visible: false, opening: 0 })
  const [drafts, setDrafts] = useState<Partial<Record<MetricKey, string>>>({})
  // The sheet is drawn anew at midnight, and what was typed before is about that day.
  const begunOn = useBegunDay(!!drafts[entry.metric])
  const [goalsOpen, setGoalsOpen] = useState(false)
  const [addOpen, setAddOpen] = useState(false)

  const type = (metric: MetricKey) => setEntry({ metric, day: null, visible: true, opening: entry.opening + 1 })
  const closeEntry = () => setEntry((now) => ({ ...now, visible: false }))
  const draft = (text: string) => setDrafts((now) => ({ ...now, [entry.metric]: text }))

  if (!uid) {
    return (
      <HealthScreen title="Health" home="/">
        <Card>
          <Line text="Sign in to see your health numbers." />
        </Card>
      </HealthScreen>
    )
  }
  return (
    <>
      <HealthScreen
        title="Health"
        home="/"
        load={hub.load}
        failed="Couldn't load your health numbers"
        right={
          <>
            {data?.goals?.editable && (
              <HeaderAction icon="flag-outline" label="Your goals" onPress={() => setGoalsOpen(true)} />
            )}
            <HeaderAction showLabel icon="add" label="Add to today" onPress={() => setAddOpen(true)} />
          </>
        }
      >
        {(shown) => <Numbers uid={uid} hub={shown} page={hub} onType={type} />}
      </HealthScreen>
      {data && (
        <EntrySheet
          key={entry.opening}
          visible={entry.visible}
          metric={entry.metric}
          day={entry.day ?? begunOn}
          onDay={(day) => setEntry((now) => ({ ...now, day }))}
          hub={data}
          uid={uid}
          draft={drafts[entry.metric] ?? ''}
          onDraft={draft}
          onClose={closeEntry}
          reload={hub.load.reload}
        />
      )}
      {data?.goals && (
        <GoalsSheet visible={goalsOpen} goals={data.goals} uid={uid} onClose={() => setGoalsOpen(false)} />
      )}
      <PlacedCards place="add to today" facts={{ visible: addOpen, onClose: () => setAddOpen(false) }} order={[]} />
    </>
  )
}

type NumbersProps = {
  uid: string
  hub: HubData
  page: ReturnType<typeof useHub>
  onType: (metric: MetricKey) => void
}

function Numbers({ uid, hub, page, onType }: NumbersProps) {
  const hour = new Date(useNow()).getHours()
  const onRetry = page.load.reload
  const connected = hub.granted.length > 0
  const shared = { hub, onRetry }
  const steps = <StepsCard {...shared} valence={moodValence(hub.mood)} hour={hour} onPress={() => onType('steps')} />
  const sleep = <SleepCard {...shared} onPress={() => onType('sleep')} />
  return (
    <>
      <ConnectCard hub={hub} connecting={page.connecting} broken={page.broken} onConnect={page.connect} />
      {page.ruleTicks > 0 && (
        <View style={styles.note}>
          <Line tone="green" text={ticksLine(page.ruleTicks)} />
        </View>
      )}
      {hub.partial.length > 0 && (
        <View style={styles.note}>
          <LoadError compact title="Some of your numbers couldn't load" onRetry={onRetry} />
        </View>
      )}
      {page.copyFailed && hub.partial.length === 0 && (
        <View style={styles.note}>
          <Line text="Your Health Connect numbers show here but are not saved to your log yet. Pull down to try again." />
        </View>
      )}
      <Rising at={0}>
        <ToolsCard uid={uid} />
      </Rising>
      <Rising at={1}>{hour < 12 ? sleep : steps}</Rising>
      <Rising at={2}>{hour < 12 ? steps : sleep}</Rising>
      <Rising at={3}>
        <View style={styles.halves}>
          <HeartCard {...shared} onPress={() => onType('restingHr')} />
          <WeightCard {...shared} onPress={() => onType('weight')} />
        </View>
      </Rising>
      <Rising at={4}>
        <ActiveCard {...shared} />
      </Rising>
      <Rising at={5}>
        <WeekCard hub={hub} />
      </Rising>
      <Rising at={6}>
        <WorkoutsCard {...shared} uid={uid} />
        {hub.goals?.editable && (connected || !hub.goals.keepCopies) && (
          <CopiesCard uid={uid} keeps={hub.goals.keepCopies} reload={page.load.reload} />
        )}
        {connected && <QuietButton label="Manage Health Connect" onPress={openHcSettings} style={styles.manage} />}
      </Rising>
    </>
  )
}

const Rising = ({ at, children }: { at: number; children: ReactNode }) => (
  <Animated.View entering={rise(at)}>{children}</Animated.View>
)

const styles = StyleSheet.create({
  note: { marginBottom: 14 },
  halves: { flexDirection: 'row', gap: 12 },
  manage: { alignSelf: 'center' },
})
