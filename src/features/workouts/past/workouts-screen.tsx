import { type Href, router } from 'expo-router'
import { useState } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { useToday } from '@/core/day/use-today'
import { useNotebook } from '@/core/look/notebook'
import { hasPath } from '@/core/paths'
import { useUserId } from '@/core/session/session'
import { ListPage } from '@/ui/list-page'
import { PageHeader, QuietButton } from '@/ui/notebook-kit'
import { LoadError } from '@/ui/states'
import { MuscleWeekCard } from '../exercises/muscle-week-card'
import { BestSets } from './best-sets'
import { LiftSheet } from './lift-sheet'
import { NameSheet } from './name-sheet'
import type { PastWorkout } from './past-rules'
import { useWorkouts } from './use-workouts'
import { WorkoutCard } from './workout-card'

/** The workout that is being logged may lie under this screen: then it comes to the front. */
const log = (query = '') => router.dismissTo(`/workout${query}` as Href)

/** All workouts, the latest first. */
export default function WorkoutsScreen() {
  const uid = useUserId()
  const today = useToday()
  const load = useWorkouts(uid)
  const workouts = load.data?.workouts ?? []
  const [lift, setLift] = useState<string | null>(null)
  const [naming, setNaming] = useState<{ workout: PastWorkout; opening: number; open: boolean } | null>(null)
  const canLog = hasPath('/workout')
  /** As it is stored by now. */
  const named = workouts.find(({ id }) => id === naming?.workout.id) ?? naming?.workout

  return (
    <>
      <ListPage
        header={<PageHeader title="Your workouts" />}
        load={load}
        failedAgain="Could not load your workouts"
        above={
          workouts.length > 0 && (
            <>
              <MuscleWeekCard uid={uid} listed={workouts} />
              <BestSets workouts={workouts} hasMore={load.data?.hasMore ?? false} today={today} onLift={setLift} />
            </>
          )
        }
        empty={{
          icon: 'barbell-outline',
          title: 'No workouts yet',
          subtitle: 'Log one and every set is kept here, so you can see whether you are getting stronger.',
          action: canLog ? { label: 'Log a workout', onPress: () => log() } : undefined,
        }}
        data={workouts}
        renderItem={({ item }) => (
          <WorkoutCard
            workout={item}
            today={today}
            onRepeat={canLog ? ({ id }) => log(`?repeat=${id}`) : undefined}
            onName={(workout) => setNaming({ workout, opening: (naming?.opening ?? 0) + 1, open: true })}
            onLift={setLift}
          />
        )}
        ListFooterComponent={load.data?.hasMore ? <Earlier {...load.earlier} /> : null}
      />
      <LiftSheet uid={uid} name={lift} onClose={() => setLift(null)} />
      {naming && (
        <NameSheet
          key={naming.opening}
          visible={naming.open}
          uid={uid}
          workoutId={naming.workout.id}
          label={named?.label ?? ''}
          onClose={() => setNaming((now) => now && { ...now, open: false })}
          onNamed={(name) => load.rename(naming.workout.id, name)}
        />
      )}
    </>
  )
}

type EarlierProps = ReturnType<typeof useWorkouts>['earlier']

function Earlier({ loading, failed, load }: EarlierProps) {
  const look = useNotebook()
  return (
    <View style={styles.foot}>
      {loading ? (
        <ActivityIndicator aria-label="Loading" color={look.amber} />
      ) : failed ? (
        <LoadError compact title="Could not load earlier workouts" onRetry={load} />
      ) : (
        <QuietButton label="Show earlier workouts" onPress={load} />
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  // As high as the button in every state, so that the list's end keeps still.
  foot: { minHeight: 40, justifyContent: 'center', marginTop: 4 },
})
