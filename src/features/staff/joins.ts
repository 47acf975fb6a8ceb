/*
 * Registers the staff invite card for the inbox, importing its module only on demand.
 */
import type { Joins } from '@/core/joins'

export default {
  cards: { inbox: { 'staff invite': { card: async () => (await import('./console/invite-card')).StaffInvite } } },
} satisfies Joins
