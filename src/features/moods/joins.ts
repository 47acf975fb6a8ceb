import type { Joins } from '@/core/joins'

export default {
  senders: { checkin: (...write) => import('./checkin-store').then((checkins) => checkins.sendCheckin(...write)) },
} satisfies Joins
