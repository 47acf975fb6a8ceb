import type { Joins } from '@/core/joins'

export default {
  dayKinds: { meal: { label: 'Meals', counted: ['1 meal', 'meals'] } },
  menu: {
    '/food': { section: 'bodyDay', icon: 'restaurant-outline', text: 'sidebar.food' },
  },
  tables: [{ name: 'food_logs' }, { name: 'my_foods' }, { name: 'food_favourites', order: ['fav_key'] }],
} satisfies Joins
