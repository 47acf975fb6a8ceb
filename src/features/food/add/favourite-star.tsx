import { useNotebook } from '@/core/look/notebook'
import type { FoodHit } from '../food-hit'
import { RowButton } from '../food-row'
import type { KeptFoods } from './use-kept-foods'

/** Keeps a food as a favourite. There is none until it is known which foods are. */
export function FavouriteStar({ food, kept }: { food: FoodHit; kept: KeptFoods }) {
  const look = useNotebook()
  if (!kept.favourites) return null
  const isFavourite = kept.isFavourite(food)
  return (
    <RowButton
      icon={isFavourite ? 'star' : 'star-outline'}
      color={isFavourite ? look.amber : undefined}
      label={isFavourite ? `Remove ${food.name} from favourites` : `Add ${food.name} to favourites`}
      busy={kept.isBusy(food)}
      onPress={() => void kept.toggle(food)}
    />
  )
}
