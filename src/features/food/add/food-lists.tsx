import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { useNotebook } from '@/core/look/notebook'
import { Icon } from '@/ui/icon'
import { Card, CardHead, Rule } from '@/ui/notebook-kit'
import { StillRows } from '@/ui/still-rows'
import { type FoodHit, isOwnFood } from '../food-hit'
import { FoodPicture } from '../food-picture'
import { FoodRow } from '../food-row'
import type { RecentFood } from '../meal-rules'
import { FavouriteStar } from './favourite-star'
import { favouriteKey } from './favourites-store'
import { portionLine, portionsFor } from './portion-rules'
import type { KeptFoods } from './use-kept-foods'

const joined = (parts: (string | null | false)[]) => parts.filter(Boolean).join(' · ')

/** "1 serving, 40 g: 100 kcal · 3.5 g protein" */
function firstPortion(food: FoodHit): string {
  const [first] = portionsFor(food)
  return `${first.label}: ${portionLine(food, first.grams)}`
}

type ListProps<T> = { title: string; foods: T[]; keyOf: (food: T) => string; children: (food: T) => ReactNode }

const List = <T,>({ title, foods, keyOf, children }: ListProps<T>) => (
  <Card>
    <CardHead title={title} />
    {foods.map((food, place) => (
      <View key={keyOf(food)}>
        {place > 0 && <Rule />}
        {children(food)}
      </View>
    ))}
  </Card>
)

type FoodsProps = { foods: FoodHit[]; kept: KeptFoods; showsNumbers: boolean; onPick: (food: FoodHit) => void }

export const Favourites = ({ foods, kept, showsNumbers, onPick }: FoodsProps) => (
  <Card>
    <CardHead title="Favourites" />
    <StillRows ruled>
      {foods.map((food) => (
        <FoodRow
          key={favouriteKey(food)}
          start={<FoodPicture imageUrl={food.imageUrl} />}
          name={food.name}
          line={joined([food.brand, showsNumbers && firstPortion(food)])}
          onPress={() => onPick(food)}
          end={<FavouriteStar food={food} kept={kept} />}
        />
      ))}
    </StillRows>
  </Card>
)

export const FoundFoods = ({ foods, kept, showsNumbers, onPick }: FoodsProps) => (
  <List title="Tap to use its numbers" foods={foods} keyOf={favouriteKey}>
    {(food) => {
      const maker = isOwnFood(food) ? ['My food', food.brand].filter(Boolean).join(', ') : food.brand
      return (
        <FoodRow
          start={<FoodPicture imageUrl={food.imageUrl} />}
          name={food.name}
          line={
            joined([maker, showsNumbers && firstPortion(food)]) || (food.kcal100 === null ? 'No nutrition listed' : '')
          }
          onPress={() => onPick(food)}
          end={<FavouriteStar food={food} kept={kept} />}
        />
      )
    }}
  </List>
)

type RecentProps = { foods: RecentFood[]; showsNumbers: boolean; onPick: (food: RecentFood) => void }

export function EatenLately({ foods, showsNumbers, onPick }: RecentProps) {
  const look = useNotebook()
  return (
    <List title="Eaten lately" foods={foods} keyOf={({ name, portion }) => `${name}|${portion}`}>
      {(food) => (
        <FoodRow
          start={
            <View style={styles.again}>
              <Icon name="repeat" size={18} color={look.inkFaint} />
            </View>
          }
          name={food.name}
          line={joined([
            food.portion,
            showsNumbers && (food.kcal === null ? 'no calorie figure' : `${Math.round(food.kcal)} kcal`),
          ])}
          onPress={() => onPick(food)}
        />
      )}
    </List>
  )
}

const styles = StyleSheet.create({
  head: { marginBottom: 8 },
  again: { width: 28, alignItems: 'center' },
})
