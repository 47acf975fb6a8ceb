import type { Joins } from '@/core/joins'

export default {
  // While nothing is walked, a service that was left running would only say so.
  session: async () => (await import('@/platform/position')).endForgottenWatch(),
  senders: {
    discarded_workout: async (...write) => (await import('./discarded')).sendDiscarded(...write),
    finished_walk: async (...write) => (await import('./send-finished')).sendWalk(...write),
    finished_workout: async (...write) => (await import('./send-finished')).sendWorkout(...write),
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
