import type { Joins } from '@/core/joins'

const stillTrue = async () => (await import('./closing/still-true')).StillTrue

export default {
  session: async (userId) => (await import('./closing-store')).syncVisionAsks(userId),
  sessionFollows: ['team_visions', 'team_members'],
  cards: {
    today: {
      'team goals': { card: async () => (await import('./board/today-team-tasks')).TodayTeamTasks },
      'still true': { card: stillTrue },
    },
    plans: { 'still true': { card: stillTrue } },
  },
  tables: [
    { name: 'vision_revisits' },
    { name: 'team_visions', owner: 'owner_id' },
    { name: 'team_members', order: ['vision_id'] },
    { name: 'team_check_ins' },
    { name: 'team_tasks', owner: 'created_by_user_id' },
    { name: 'team_task_comments' },
  ],
} satisfies Joins
