import type { Joins } from '@/core/joins'

export default {
  session: async (userId) => (await import('./reminders')).syncRoutineReminders(userId),
  sessionFollows: [
    'routines',
    'routine_steps',
    'routine_away',
    'routine_ramadan_times',
    'routine_runs',
    'routine_run_steps',
  ],
  noticeButtons: async ({ content: { data } }) =>
    data?.kind === 'routine' && (await import('./run/open-runs')).backToRun(data.routineId),
  cards: {
    today: { routine: { card: async () => (await import('./today/today-routine')).TodayRoutine } },
    'notification settings below': {
      routines: { card: async () => (await import('./reminders-row')).RoutineRemindersRow },
    },
    skincare: { routines: { card: async () => (await import('./today/skincare-routines')).SkincareRoutines } },
  },
  dayKinds: { routine: { label: 'Routines and skin', counted: ['your routine', 'routine moments'] } },
  menu: {
    '/routine': { section: 'bodyDay', icon: 'sunny-outline', text: 'sidebar.routine', table: 'routines' },
  },
  nudges: { routine: { rank: 5 } },
  tables: [
    { name: 'routines' },
    { name: 'routine_steps' },
    { name: 'routine_runs', order: ['local_date', 'routine_id'] },
    { name: 'routine_run_steps', order: ['run_id', 'step_id'] },
    { name: 'routine_away' },
    { name: 'routine_ramadan_times', order: ['routine_id'] },
  ],
  keys: { account: ['wendlow:routine:fade-asked:'] },
} satisfies Joins
