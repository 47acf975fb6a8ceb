import type { Joins } from '@/core/joins'

export default {
  notices: { weekly_report: { icon: 'stats-chart', whole: true, target: () => '/logbook?week=1' } },
  tables: [{ name: 'weekly_report_prefs', order: ['user_id'] }],
} satisfies Joins
