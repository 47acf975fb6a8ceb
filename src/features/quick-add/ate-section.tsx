import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useNow } from '@/core/day/use-today'
import { FoodChips } from '@/features/food/food-chips'
import { eatNow } from '@/features/food/food-store'
import { folded, mealForHour, mealLabel, type RecentFood } from '@/features/food/meal-rules'
import { useSteadyFoods } from '@/features/food/use-steady-foods'
import { QuietButton } from '@/ui/notebook/quiet-button'
import { TextBox } from '@/ui/screen/text-box'
import { Section } from './parts'
import { type AddSaves, TYPED_FOOD } from './use-add-saves'

const MOST_TYPED = 120
const MOST_OFFERED = 4

type Props = {
  uid: string
  /** What was eaten lately; null while that isn't known. */
  eaten: RecentFood[] | null
  saves: AddSaves
}

/** What was eaten, from the last foods or by its name. */
export function AteSection({ uid, eaten, saves }: Props) {
  const meal = mealForHour(new Date(useNow()).getHours())
  const [firstMeal] = useState(meal)
  const foods = useSteadyFoods(eaten, firstMeal, saves.busy.length > 0).slice(0, MOST_OFFERED)
  const typed = saves.food.value.text

  const saveTyped = () => {
    // The one before is still on its way: this one goes next.
    if (saves.food.press()) return
    if (!typed.trim()) return saves.fail('What did you eat?')
    let name = typed
    const answer = saves.food.save(({ text }, id) => {
      name = text
      return eatNow(uid, { name: text }, meal, id)
    })
    void saves.save(
      `${TYPED_FOOD}${folded(typed)}`,
      () => name,
      () => answer,
    )
  }
  return (
    <Section title={`I ate · ${mealLabel(meal)}`}>
      {foods.length > 0 && (
        <FoodChips
          foods={foods}
          meal={meal}
          isBusy={(key) => saves.busy.includes(key)}
          onPick={(key, food) =>
            saves.press(key, food.name, key, 'food_logs', (id, at) => eatNow(uid, food, meal, id, at))
          }
        />
      )}
      <View style={styles.row}>
        <TextBox
          value={typed}
          onChangeText={(text) => saves.food.change({ text })}
          maxLength={MOST_TYPED}
          onSubmitEditing={() => typed.trim() && saveTyped()}
          submitBehavior="submit"
          returnKeyType="done"
          placeholder="What did you eat?"
          style={styles.input}
        />
        <QuietButton
          once
          label="Save"
          saving={saves.busy.some((key) => key.startsWith(TYPED_FOOD))}
          onPress={saveTyped}
        />
      </View>
    </Section>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  input: { flex: 1 },
})
