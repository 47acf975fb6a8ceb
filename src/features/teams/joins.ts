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
  menu: {
    '/teams': { section: 'together', icon: 'flag-outline', text: 'sidebar.visions' },
  },
  nudges: { vision: { rank: 1, weekly: true } },
  notices: {
    team_goal_completed: { icon: 'flag' },
    team_goal_deleted: { icon: 'flag' },
    team_goal_handed_on: { icon: 'flag' },
    team_task_assigned: { icon: 'checkbox' },
    team_task_completed: { icon: 'checkbox' },
    team_check_in_due: { icon: 'people' },
    team_milestone_hit: { icon: 'trophy' },
    match_found: { icon: 'people' },
  },
  tables: [
    { name: 'vision_revisits' },
    { name: 'team_visions', owner: 'owner_id' },
    { name: 'team_members', order: ['vision_id'] },
    { name: 'team_check_ins' },
    { name: 'team_tasks', owner: ['created_by_user_id', 'completed_by_user_id'] },
    // Of goals that one has left, and what others have deleted.
    { name: 'team_tasks_kept', order: ['task_id'] },
    { name: 'team_task_comments' },
  ],
} satisfies Joins
