import { type Href, Redirect } from 'expo-router'
import { useState } from 'react'
import { StyleSheet } from 'react-native'
import Animated from 'react-native-reanimated'
import { useToday } from '@/core/day/use-today'
import { useT } from '@/core/look/texts'
import { useUserId } from '@/core/session/session'
import { useParams } from '@/core/use-params'
import { planProgress } from '@/features/plan-rows/progress-rules'
import { type MyPlans, usePlans } from '@/features/plan-rows/use-plans'
import { ListPage } from '@/ui/list-page'
import { Skeleton, SkeletonFeed } from '@/ui/motion/press'
import { rise } from '@/ui/motion-kit'
import { HeaderAction, PageHeader, StatRow, StatTile } from '@/ui/notebook-kit'
import { PlacedCards } from '@/ui/placed-cards'
import { go, Segments, Soft } from '@/ui/screen-kit'
import { LadderWhenReady } from '../steps/goal-ladder'
import { YourWeek } from '../steps/your-week'
import { BuddyPlans } from '../together/buddy-plans'
import { CirclePlans } from '../together/circle-plans'
import { lineOf } from './card-rules'
import { PlanCard } from './plan-card'
import { PlanSteps } from './plan-steps'

/** Cards that are there from the start rise one after another; those scrolled to are simply there. */
const RISING = 6

type Tab = 'active' | 'completed'

/** All plans of a person, and what they ask for today and this week. */
export default function Plans() {
  const { vision } = useParams<{ vision?: string }>()
  // A link that names a team goal begins a plan for it.
  if (vision) {
    return <Redirect href={`/plan-new?vision=${encodeURIComponent(vision)}` as Href} />
  }
  return <PlansPage />
}

function PlansPage() {
  const tr = useT()
  const uid = useUserId()
  const today = useToday()
  const load = usePlans(uid)
  const [tab, setTab] = useState<Tab>('active')

  const plans = load.data?.plans ?? []
  const completed = plans.filter(({ completedAt }) => completedAt)
  const active = plans.filter(({ completedAt }) => !completedAt)
  const rows = (tab === 'active' ? active : completed).map((plan) =>
    lineOf(plan, planProgress(plan, load.data?.habits ?? [], today), today),
  )
  const begin = () => go('/plan-new')
  return (
    <ListPage
      header={
        <PageHeader
          title={tr('plans.title')}
          eyebrow={tr('plans.eyebrow')}
          right={<HeaderAction showLabel icon="add" label={tr('plans.new')} onPress={begin} />}
        />
      }
      together
      load={load}
      failed={tr('plans.loadFailed')}
      waiting={<SkeletonFeed count={4} />}
      above={
        <>
          <LadderWhenReady goal="plan" />
          <Soft text={tr('plans.intro')} style={styles.intro} />
          {load.data ? <Figures {...load.data} /> : load.loading && <Skeleton height={104} style={styles.figures} />}
          <PlanSteps amongPlans uid={uid} date={today} />
          <YourWeek />
          <PlacedCards place="plans" facts={{ uid }} order={['month', 'weekly review', 'still true']} />
          <BuddyPlans />
          {load.data && (
            <Segments
              tabs
              label={tr('plans.title')}
              options={[
                { key: 'active', label: tr('plans.tab.active', { n: active.length }) },
                { key: 'completed', label: tr('plans.tab.completed', { n: completed.length }) },
              ]}
              chosen={tab}
              onChoose={setTab}
              style={styles.tabs}
            />
          )}
          {load.data && tab === 'active' && <CirclePlans />}
        </>
      }
      empty={
        tab === 'active'
          ? {
              icon: 'flag-outline',
              title: tr('plans.empty.active'),
              subtitle: tr('plans.empty.active.sub'),
              action: { label: tr('plans.startPlan'), onPress: begin },
            }
          : { icon: 'flag-outline', title: tr('plans.empty.completed'), subtitle: tr('plans.empty.completed.sub') }
      }
      data={rows}
      renderItem={({ item, index }) => (
        <Animated.View entering={index < RISING ? rise(index) : undefined}>
          <PlanCard plan={item} />
        </Animated.View>
      )}
      ListFooterComponent={
        tab === 'active' ? <PlacedCards place="plans below" facts={{ uid }} order={['challenges']} /> : null
      }
    />
  )
}

function Figures({ plans }: MyPlans) {
  const tr = useT()
  const finished = plans.filter(({ completedAt }) => completedAt).length
  const sum = (count: 'taskDone' | 'taskTotal') => plans.reduce((all, plan) => all + plan[count], 0)
  const total = sum('taskTotal')
  const running = plans.length - finished
  return (
    <StatRow>
      <StatTile label={tr('plans.stat.active')} value={running} sub={tr.plural(running, 'plans.stat.plans')} />
      <StatTile label={tr('plans.stat.completed')} value={finished} sub={tr.plural(finished, 'plans.stat.plans')} />
      <StatTile
        label={tr('plans.stat.tasksDone')}
        value={sum('taskDone')}
        sub={total > 0 ? tr('plans.stat.of', { n: total }) : tr('plans.stat.soFar')}
      />
    </StatRow>
  )
}

const styles = StyleSheet.create({
  intro: { marginBottom: 14 },
  figures: { marginBottom: 14, borderRadius: 18 },
  tabs: { marginBottom: 14 },
})
