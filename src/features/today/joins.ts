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
    // Whoever has left a circle or a team goal, or is away, isn't spoken to about it that evening.
    'circles',
    'circle_members',
    'circle_habits',
    'circle_away',
    'team_visions',
    'team_members',
  ],
  nudges: { evening: { rank: 4 } },
} satisfies Joins
