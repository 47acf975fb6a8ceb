import type { Joins } from '@/core/joins'

export default {
  session: async (uid) => {
    const workout = uid ? await (await import('./log/workout-draft')).restoreDraft(uid) : null
    if (workout?.finishing) await (await import('./log/workout-log')).sendCutSave(uid)
    if (uid) await (await import('./walks/live-walk')).sendCutWalk(uid)
    // While nothing is walked, a service that was left running would only say so.
    await (await import('@/platform/position')).endForgottenWatch()
  },
  senders: {
    discarded_workout: async () => (await import('./discarded')).sendDiscarded,
    finished_walk: async () => (await import('./send-finished')).sendWalk,
    finished_workout: async () => (await import('./send-finished')).sendWorkout,
  },
  dayKinds: {
    activity: {
      label: 'Activity',
      counted: (texts) => {
        const [one, more] = texts.every((text) => text.startsWith('Walked'))
          ? ['a walk', 'walks']
          : ['1 activity', 'activities']
        return texts.length === 1 ? one : `${texts.length} ${more}`
      },
    },
  },
  menu: {
    '/activity': { section: 'bodyDay', icon: 'pulse-outline', text: 'sidebar.activity' },
    '/workout': { section: 'bodyDay', icon: 'barbell-outline', text: 'sidebar.workout' },
  },
  tables: [{ name: 'activity_sessions' }, { name: 'activity_exercises' }, { name: 'activity_sets' }],
} satisfies Joins
