import type { Joins } from '@/core/joins'
import { groupPath } from '@/core/notices'
import { hasPath } from '@/core/paths'

export default {
  cards: {
    today: { challenges: { card: async () => (await import('./cards/today-challenges')).TodayChallenges } },
    'plans below': { challenges: { card: async () => (await import('./cards/plans-challenges')).PlansChallenges } },
    circles: {
      'find your circle': { card: async () => (await import('./suggestions/find-your-circle')).FindYourCircle },
    },
    circle: { challenges: { card: async () => (await import('./cards/circle-challenges')).CircleChallenges } },
    'circle member': {
      'start a pact': {
        when: () => hasPath('/streaks'),
        card: async () => (await import('./pacts/start-pact-button')).StartPactButton,
      },
    },
    'direct chat': { pact: { card: async () => (await import('./pacts/chat-card')).PactChatCard } },
  },
  menu: {
    '/streaks': { section: 'together', icon: 'flame-outline', text: 'sidebar.streaks' },
  },
  notices: {
    mutual_streak_partner_logged: { icon: 'flame', target: () => '/streaks' },
    mutual_streak_broken: { icon: 'flame', target: () => '/streaks' },
    group_challenge_started: { icon: 'trophy', target: groupPath },
    badge_earned: { icon: 'ribbon', words: 'You earned a new badge', whole: true },
  },
  tables: [
    { name: 'streaks' },
    { name: 'challenges', owner: 'created_by' },
    // Days of what somebody else began say of what they are.
    { name: 'challenge_members', columns: '*, challenges(title)', order: ['challenge_id'] },
    { name: 'challenge_logs', order: ['local_date', 'challenge_id'] },
    {
      name: 'mutual_streaks',
      owner: 'created_by_user_id',
      columns: 'id, title, action, start_date, best_count, created_at',
    },
    { name: 'mutual_streak_members', order: ['streak_id'] },
    { name: 'mutual_streak_logs', columns: '*, mutual_streaks(title)', order: ['date', 'streak_id'] },
    { name: 'mutual_streak_freezes', owner: 'used_by', order: ['date', 'streak_id'] },
    { name: 'mutual_streak_away' },
    { name: 'user_badges', order: ['badge_id'] },
  ],
} satisfies Joins
