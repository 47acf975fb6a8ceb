import type { Joins } from '@/core/joins'

export default {
  session: async (userId) => (await import('./reminders')).syncTodoReminders(userId),
  // The reminders of a week's step end with it, and it goes with its plan or team goal, or with one's place there.
  sessionFollows: [
    'todos',
    'week_steps',
    'plans',
    'plan_members',
    'team_visions',
    'team_members',
    'routines',
    'routine_steps',
    'routine_away',
    'routine_runs',
    'routine_run_steps',
  ],
  cards: {
    today: { 'to-dos': { card: async () => (await import('./today-todos')).TodayTodos } },
    habit: { 'remind at a time': { card: async () => (await import('./remind-row')).RemindRow } },
  },
  dayKinds: { todo: { label: 'To do', isUnsure: true } },
  menu: {
    '/todo': { section: 'bodyDay', icon: 'checkbox-outline', text: 'sidebar.todo', table: 'todos' },
  },
  nudges: { todo: { rank: 4 } },
  tables: [{ name: 'todos' }],
} satisfies Joins
