import type { Joins } from '@/core/joins'

export default {
  notices: {
    moderation_notice: { icon: 'shield' },
    restriction_notice: { icon: 'pause-circle' },
    safety_alert: { icon: 'heart-outline' },
  },
  tables: [
    { name: 'reports', owner: 'reporter_id' },
    { name: 'appeals', columns: 'id, target_type, target_id, body, status, answered_at, created_at' },
  ],
} satisfies Joins
