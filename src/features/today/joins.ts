import type { Joins } from '@/core/joins'

export default {
  session: async (userId) => (await import('./evening/evening-nudge')).rearmEveningNudge(userId),
  sessionFollows: [
    'journal_entries',
    'mood_checkins',
    'habits',
    'habit_logs',
    'plans',
    'plan_tasks',
    'week_steps',
    'circle_habit_checkins',
  ],
  nudges: { evening: { rank: 4 } },
} satisfies Joins
