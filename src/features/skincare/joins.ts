import type { Joins } from '@/core/joins'

export default {
  session: async (userId) => (await import('./photo-reminder')).syncSkinPhotoNudge(userId),
  menu: {
    '/skincare': { section: 'bodyDay', icon: 'water-outline', text: 'sidebar.skincare', table: 'skin_products' },
  },
  nudges: { 'skin photo': { rank: 5, weekly: true } },
  tables: [
    { name: 'skin_checkins', order: ['local_date'] },
    { name: 'skin_products' },
    { name: 'skin_avoid' },
    { name: 'skin_photos' },
  ],
  keys: { session: ['wendlow:skin:photo-nudge'] },
} satisfies Joins
