import { within } from '@/core/cut-text'
import { Chip, ChipRow } from '@/ui/screen-kit'
import type { Meal, RecentFood } from './meal-rules'

type Props = {
  foods: RecentFood[]
  /** Where a tap saves to. */
  meal: Meal
  /** Whether the save of this key is under way. */
  isBusy: (key: string) => boolean
  onPick: (key: string, food: RecentFood) => void
}

/** As what the tap on a food is saved. */
export const chipKey = (meal: Meal, { name, portion }: RecentFood) =>
  `food:${meal}:${name.trim().toLowerCase()}:${portion ?? ''}`

/** Foods to eat again with one tap. */
export const FoodChips = ({ foods, meal, isBusy, onPick }: Props) => (
  <ChipRow>
    {foods.map((food) => {
      const key = chipKey(meal, food)
      const label = food.portion ? `${within(food.name)}, ${food.portion}` : food.name
      return <Chip key={key} once oneLine label={label} saving={isBusy(key)} onPress={() => onPick(key, food)} />
    })}
  </ChipRow>
)
