import { tried } from '@/core/data/write-trials'
import { makeEntrySave } from './add/entry-store'
import { addMyFood } from './add/my-foods-store'
import { saveFood } from './food-store'

const none = { kcal100: null, protein100: null, carbs100: null, fat100: null, servingG: null }
const save = makeEntrySave()

export default [
  tried('food_logs.name', {
    again: 'same',
    make: ({ uid, id, words, today }) =>
      save({ id, user_id: uid, local_date: today, meal: 'lunch', name: words }, undefined),
  }),
  tried('food_logs.name', { make: ({ uid, id, words }) => saveFood(uid, { name: words }, 'lunch', id) }),
  tried('my_foods.name', {
    again: 'same',
    make: async ({ uid, id, words }) => {
      const added = await addMyFood(uid, { name: words, ...none }, id)
      return 'error' in added ? added.error : null
    },
  }),
]
