import type { Joins } from '@/core/joins'

const todaysStep = async () => (await import('./steps/todays-step')).TodaysStep

export default {
  session: async (userId) => (await import('./together/buddy-nudge')).syncBuddyNudge(userId),
  sessionFollows: ['plan_buddy_invites', 'circle_members', 'friendships', 'blocks', 'mood_checkins', 'journal_entries'],
  cards: {
    today: {
      "today's step": { card: todaysStep },
      'plan steps': { card: async () => (await import('./list/plan-steps')).PlanSteps },
    },
    day: { "today's step": { when: ({ isToday }) => isToday, card: todaysStep } },
    'team goals': { ladder: { card: async () => (await import('./steps/goal-ladder')).VisionLadder } },
    'goal week': {
      steps: {
        when: ({ isMember }) => isMember,
        card: async () => (await import('./steps/goal-week')).GoalWeek,
      },
    },
    'goal people': {
      'looking for members': {
        when: ({ canEdit, isPublic, completed }) => canEdit && isPublic && !completed,
        card: async () => (await import('./together/looking-for-members')).LookingForMembers,
      },
    },
    'goal below': { attempts: { card: async () => (await import('./list/attempts')).Attempts } },
  },
  dayKinds: { plan: { label: 'Plans', counted: ['1 task done', 'tasks done'] } },
  menu: {
    '/plans': { section: 'together', icon: 'calendar-outline', text: 'sidebar.plans' },
  },
  nudges: { buddy: { rank: 2 } },
  notices: {
    plan_handed_on: { icon: 'calendar' },
    plan_task_due: { icon: 'checkbox' },
  },
  tables: [
    {
      name: 'plans',
      owner: 'owner_id',
      columns: '*, tasks:plan_tasks(id, day_number, task_text, is_done, completed_at)',
    },
    { name: 'plan_members', order: ['plan_id'] },
    {
      name: 'plan_tasks',
      owner: 'completed_by_user_id',
      columns: 'id, plan_id, day_number, task_text, is_done, completed_at, completed_by_user_id',
      order: ['id'],
    },
    { name: 'plan_results', order: ['plan_id'] },
    { name: 'plan_checkins' },
    { name: 'week_steps' },
    { name: 'program_letter_opens', order: ['plan_id', 'week'] },
  ],
} satisfies Joins
