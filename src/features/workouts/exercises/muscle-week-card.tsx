import { useLoad } from '@/core/data/use-load'
import { useToday } from '@/core/day/use-today'
import { Card, CardHead, SkeletonCard } from '@/ui/notebook-kit'
import { LoadError } from '@/ui/states'
import type { PastWorkout } from '../past/past-rules'
import { muscleLoad } from './muscle-load'
import { MuscleMap } from './muscle-map'
import { loadWeekSets, weekSets } from './muscle-store'
import { useLibrary } from './use-library'

type Props = {
  uid: string
  /** What stands on the same page, where some of it may not be stored yet. */
  listed: PastWorkout[]
}

/** What the strength work of the last seven days reached. */
export function MuscleWeekCard({ uid, listed }: Props) {
  const today = useToday()
  const library = useLibrary()
  const { data, failed, reload } = useLoad(
    uid && `muscle-week:${uid}:${today}`,
    async () => (await loadWeekSets(uid, today)) ?? Promise.reject(),
    ['activity_sessions', 'activity_exercises', 'activity_sets'],
    'muscle-week',
  )
  const read = muscleLoad(data ?? [], library)
  const load = read.size > 0 ? read : muscleLoad(weekSets(listed, today), library)
  return (
    <Card>
      <CardHead title="Muscles this week" />
      {data ? (
        <MuscleMap load={load} empty="No sets to show from the last 7 days." />
      ) : failed ? (
        <LoadError compact title="Couldn't load this week's workouts" onRetry={reload} />
      ) : (
        <SkeletonCard height={286} />
      )}
    </Card>
  )
}
