import { useRef } from 'react'
import { useLoad } from '@/core/data/use-load'
import { useWithSent } from '@/core/data/use-outbox'
import { useAction } from '@/ui/screen-kit'
import { useUnsent } from '../log/under-way'
import { withWaitingWorkouts } from '../waiting-sessions'
import { loadWorkouts } from './past-store'

const PAGE = 20
const FOLLOWS = ['activity_sessions', 'activity_exercises', 'activity_sets'] as const

/** A person's workouts, newest first and earlier ones on demand. */
export function useWorkouts(uid: string) {
  const earlier = useAction()
  const shown = useRef(PAGE)
  const load = async () => {
    const read = Date.now()
    const loaded = await loadWorkouts(uid, 0, shown.current)
    if (loaded.state !== 'ready') throw loaded
    return { ...loaded.value, read }
  }
  const pages = useLoad(uid ? `workouts:${uid}` : null, load, FOLLOWS, 'workouts')

  const loadEarlier = () =>
    earlier.run(
      'earlier',
      async () => {
        const page = await loadWorkouts(uid, pages.data?.workouts.length ?? 0, PAGE)
        if (page.state !== 'ready') return page
        pages.change(({ workouts, read }) => {
          const known = new Set(workouts.map(({ id }) => id))
          const all = [...workouts, ...page.value.workouts.filter(({ id }) => !known.has(id))]
          shown.current = Math.max(PAGE, all.length)
          return { workouts: all, hasMore: page.value.hasMore, read }
        })
        return null
      },
      { feel: 'none' },
    )

  const known = pages.data?.workouts ?? []
  const workouts = withWaitingWorkouts(known, useWithSent(uid, useUnsent(uid), pages.data?.read))
  return {
    ...pages,
    // One that waits on this phone is there also where no others are known.
    data: pages.data || workouts.length > 0 ? { workouts, hasMore: pages.data?.hasMore ?? false } : null,
    /** Pulled down, the list begins anew. */
    refresh: () => {
      shown.current = PAGE
      earlier.say(null)
      return pages.refresh()
    },
    earlier: { loading: earlier.busy !== null, failed: earlier.error !== null, load: loadEarlier },
    rename: (id: string, label: string) =>
      pages.change((now) => ({
        ...now,
        workouts: now.workouts.map((workout) => (workout.id === id ? { ...workout, label } : workout)),
      })),
  }
}
