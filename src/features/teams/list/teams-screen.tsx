import { useNavigation } from 'expo-router'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { StyleSheet, useWindowDimensions, View } from 'react-native'
import Animated, { useReducedMotion } from 'react-native-reanimated'
import { cutText } from '@/core/cut-text'
import { changed } from '@/core/data/changed'
import { useToday } from '@/core/day/use-today'
import { mondayOf } from '@/core/days'
import { useUserId } from '@/core/session/session'
import { useParams } from '@/core/use-params'
import { loadWeekSteps } from '@/features/week-steps/steps-store'
import { useFontScale } from '@/platform/text-size'
import { ListPage } from '@/ui/list-page'
import { Skeleton, SkeletonFeed } from '@/ui/motion/press'
import { rise } from '@/ui/motion-kit'
import { HeaderAction, PageHeader, StatRow, StatTile } from '@/ui/notebook-kit'
import { PlacedCards } from '@/ui/placed-cards'
import type { RecyclingListRef } from '@/ui/recycling-list'
import { Segments, Soft } from '@/ui/screen-kit'
import { useVisionAsks } from '../closing/use-vision-asks'
import { openGoal } from '../joining/goal-path'
import { VisionInvitations } from '../joining/vision-invitations'
import { FirstStepSheet, type NewGoal } from './first-step-sheet'
import { GoalCard } from './goal-card'
import type { GoalLine } from './goal-line'
import { LeftNotes } from './left-notes'
import { MyPart } from './my-part-card'
import { NewGoalCard } from './new-goal-card'
import { useNewGoal } from './use-new-goal'
import { useTeamGoals } from './use-team-goals'

/** Cards that are there from the start rise one after another; those scrolled to are simply there. */
const RISING = 6
const LONGEST_PROPOSED = 80
/** On a narrower phone the title would break beside the words of its action, and the page jump when they change. */
const ROOMY = 372

type Tab = 'mine' | 'discover'

/** The team goals of a person, and those that they could join. */
export default function Teams() {
  const screen = useNavigation()
  const uid = useUserId()
  const today = useToday()
  const { load, mine, discover } = useTeamGoals(uid)
  useVisionAsks(uid)
  const [tab, setTab] = useState<Tab>('mine')
  const [open, setOpen] = useState(false)
  const [made, setMade] = useState<NewGoal | null>(null)
  const list = useRef<RecyclingListRef<GoalLine>>(null)
  const still = useReducedMotion()
  const roomy = useWindowDimensions().width / useFontScale() > ROOMY

  const toMine = () => {
    setOpen(false)
    setTab('mine')
  }
  const form = useNewGoal(uid, open, toMine, async (goal) => {
    const steps = await loadWeekSteps(uid, [mondayOf(today)], { kind: 'vision', id: goal.id })
    // Whoever has gone on meanwhile finds the goal in their list.
    if (!screen.isFocused()) return
    if (steps.state === 'ready') setMade(goal)
    else openGoal(goal.id, goal.title)
  })
  useProposedTitle(form.ready, (title) => {
    form.propose(title)
    setOpen(true)
  })

  const refresh = () => {
    // Others may have invited the person, or given them a task.
    changed('team_vision_invites', 'team_task_assignees')
    return load.refresh()
  }
  const shown = tab === 'mine' ? mine : discover
  const label = (name: string, goals: GoalLine[]) => (load.data ? `${name} (${goals.length})` : name)
  return (
    <>
      <ListPage
        ref={list}
        header={
          <PageHeader
            eyebrow="Together"
            title="Team goals"
            right={
              <HeaderAction
                showLabel={open || roomy}
                icon={open ? 'close' : 'add'}
                label={open ? 'Close' : 'New team goal'}
                onPress={() => {
                  if (open) form.clear()
                  setOpen(!open)
                }}
              />
            }
          />
        }
        together
        load={{ ...load, refresh }}
        failed="Couldn't load your team goals"
        waiting={<SkeletonFeed count={4} />}
        above={
          <>
            <PlacedCards place="team goals" facts={{ uid }} order={['ladder']} />
            <Soft text="Big goals shared with people, split into tasks." style={styles.intro} />
            <VisionInvitations uid={uid} />
            {load.data ? <Figures mine={mine} discover={discover} /> : load.loading && <WaitingFigures />}
            <MyPart uid={uid} />
            {open && (
              <NewGoalCard
                form={form}
                onPlace={(top) => void list.current?.scrollToOffset({ offset: top, animated: !still })}
              />
            )}
            <Segments
              tabs
              label="Team goals"
              options={[
                { key: 'mine', label: label('Mine', mine) },
                { key: 'discover', label: label('Discover', discover) },
              ]}
              chosen={tab}
              onChoose={setTab}
              style={styles.tabs}
            />
          </>
        }
        empty={
          tab === 'mine'
            ? {
                icon: 'people-outline',
                title: 'No team goals yet.',
                subtitle:
                  'A team goal is a shared long-term goal for 2 to 50 people, such as family, co-founders, or a gym group. Create your first.',
                action: open
                  ? undefined
                  : {
                      label: 'Start a team goal',
                      onPress: () => setOpen(true),
                    },
              }
            : { icon: 'globe-outline', title: 'Nothing to discover yet.', subtitle: 'Be the first to share one.' }
        }
        data={shown}
        renderItem={({ item, index }) => (
          <Animated.View entering={index < RISING ? rise(index) : undefined}>
            <GoalCard goal={item} toJoin={tab === 'discover'} />
          </Animated.View>
        )}
        ListFooterComponent={tab === 'mine' ? <LeftNotes uid={uid} /> : null}
      />
      <FirstStepSheet
        vision={made}
        uid={uid}
        onClose={() => setMade(null)}
        onDone={({ id, title }) => openGoal(id, title)}
      />
    </>
  )
}

/** A link may propose a goal's title. It counts once, and again when another comes. */
function useProposedTitle(ready: boolean, take: (title: string) => void) {
  const { title = '' } = useParams<{ title?: string }>()
  const proposed = cutText(title.trim(), LONGEST_PROPOSED)
  const taken = useEffectEvent(take)
  useEffect(() => {
    if (proposed && ready) taken(proposed)
  }, [proposed, ready])
}

function Figures({ mine, discover }: { mine: GoalLine[]; discover: GoalLine[] }) {
  const completed = mine.filter(({ completedAt }) => completedAt).length
  const active = mine.length - completed
  const goals = (count: number) => (count === 1 ? 'team goal' : 'team goals')
  return (
    <StatRow>
      <StatTile label="Active" value={active} sub={goals(active)} />
      <StatTile label="Completed" value={completed} sub={goals(completed)} />
      <StatTile label="Discover" value={discover.length} sub="public" />
    </StatRow>
  )
}

const WaitingFigures = () => (
  <View style={styles.waiting}>
    {['active', 'completed', 'discover'].map((name) => (
      <View key={name} style={styles.tile}>
        <Skeleton height={104} radius={18} />
      </View>
    ))}
  </View>
)

const styles = StyleSheet.create({
  intro: { marginBottom: 14 },
  tabs: { marginBottom: 14 },
  waiting: { flexDirection: 'row', gap: 10, marginBottom: 14 },
  tile: { flex: 1 },
})
