import type { Joins } from '@/core/joins'

export default {
  session: async (userId) => (await import('./sync/schedule')).owedHealthSync(userId),
  sessionFollows: ['health_goals'],
  leaving: async () => (await import('./sync/schedule')).stopHealthSync(),
  cards: { today: { steps: { card: async () => (await import('./steps/steps-today')).StepsToday } } },
  dayKinds: { health: { label: 'Health' } },
  menu: {
    '/health': { section: 'bodyDay', icon: 'heart-outline', text: 'sidebar.health', table: 'health_goals' },
  },
  tables: [
    { name: 'water_logs' },
    { name: 'sleep_logs' },
    { name: 'fasts' },
    { name: 'health_metrics' },
    { name: 'health_goals', order: ['user_id'] },
    { name: 'body_profile', order: ['user_id'] },
    { name: 'body_prefs', order: ['user_id'] },
    { name: 'step_rest_days', order: ['on_date'] },
  ],
  keys: { account: ['wendlow:health:connected', 'wendlow:health:zones'] },
} satisfies Joins
