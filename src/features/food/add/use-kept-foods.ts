import { withValue } from '@/core/data/answer'
import { useLoad } from '@/core/data/use-load'
import { useAction } from '@/ui/screen-kit'
import type { FoodHit } from '../food-hit'
import { addFavourite, favouriteKey, loadFavourites, removeFavourite } from './favourites-store'
import { loadMyFoods } from './my-foods-store'

export type KeptFoods = ReturnType<typeof useKeptFoods>

/**
 * Somebody's favourites and own foods, newest first: read once a visit, and then changed in place. Null while unknown. What
 * goes wrong with a star is said where the sheet says everything.
 */
export function useKeptFoods(uid: string, visible: boolean, say: (problem: string | null) => void) {
  const favourites = useLoad(uid ? `food-favourites:${uid}` : null, () => loadFavourites(uid))
  const own = useLoad(uid ? `my-foods:${uid}` : null, () => loadMyFoods(uid), ['my_foods'])
  const stars = useAction({ perKey: true, shown: visible })
  const starred = favourites.data?.state === 'ready' ? favourites.data.value : null
  const keys = new Set(starred?.map(favouriteKey))

  const toggle = (food: FoodHit) => {
    const key = favouriteKey(food)
    const isKept = keys.has(key)
    const write = async () => {
      say(null)
      const problem = await (isKept ? removeFavourite(uid, food) : addFavourite(uid, food))
      if (problem) say(problem)
      return problem
    }
    return stars.run(key, write, {
      feel: 'tap',
      after: () =>
        favourites.change((data) =>
          withValue(data, (foods) => {
            const others = foods.filter((other) => favouriteKey(other) !== key)
            return isKept ? others : [food, ...others]
          }),
        ),
    })
  }
  return {
    loading: favourites.loading,
    favourites: starred,
    own: own.data?.state === 'ready' ? own.data.value : null,
    isFavourite: (food: FoodHit) => keys.has(favouriteKey(food)),
    toggle,
    /** Whether a food's star is being changed. */
    isBusy: (food: FoodHit) => stars.isBusy(favouriteKey(food)),
    addOwn: (food: FoodHit) => own.change((data) => withValue(data, (foods) => [food, ...foods])),
  }
}
