import type { Joins } from '@/core/joins'

export default {
  notices: {
    // They end with the reason.
    moderation_notice: { icon: 'shield', uncut: true },
    restriction_notice: { icon: 'pause-circle', uncut: true },
    safety_alert: { icon: 'heart-outline' },
  },
  tables: [
    { name: 'reports', owner: 'reporter_id' },
    { name: 'appeals', columns: 'id, target_type, target_id, body, status, answered_at, created_at' },
  ],
} satisfies Joins
