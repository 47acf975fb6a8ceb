import type { Joins } from '@/core/joins'

export default {
  tables: [{ name: 'food_logs' }, { name: 'my_foods' }, { name: 'food_favourites', order: ['fav_key'] }],
} satisfies Joins
