import type { Joins } from '@/core/joins'
import { groupPath } from '@/core/notices'

export default {
  session: async (userId) => (await import('./reminder/habit-reminder')).syncCircleReminders(userId),
  sessionFollows: ['circles', 'circle_members', 'circle_habits', 'circle_habit_checkins', 'circle_away'],
  senders: { diary_unshare: async () => (await import('./diary-shares')).sendUnshare },
  cards: {
    today: { 'circles waiting': { card: async () => (await import('./tab/waiting-card')).WaitingTodayCard } },
  },
  dayKinds: { circle: { label: 'Circles', counted: ['1 circle check in', 'circle check ins'] } },
  nudges: { circle: { rank: 3 } },
  notices: {
    circle_handed_on: { icon: 'people' },
    group_invite: { icon: 'people', target: groupPath },
  },
  tables: [
    {
      name: 'circle_messages',
      columns: 'id, circle_id, channel_id, content, media_url, created_at, edited_at, deleted_at',
    },
    { name: 'circle_members', order: ['circle_id'] },
    { name: 'circle_left', columns: 'circle_id, name', order: ['circle_id'] },
    { name: 'circle_prompt_answers', order: ['date', 'circle_id'] },
    { name: 'circles', owner: 'created_by', columns: 'id, name, kind, created_at' },
    { name: 'circle_habits', owner: 'created_by' },
    { name: 'circle_habit_checkins', columns: '*, circle_habits(name)', order: ['local_date', 'habit_id'] },
    { name: 'circle_goals', owner: 'created_by' },
    { name: 'circle_checkins', columns: '*, circle_goals(title)', order: ['date', 'goal_id'] },
    { name: 'circle_away', columns: '*, note', order: ['from_date', 'id'] },
  ],
} satisfies Joins
