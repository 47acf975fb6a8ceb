import { StyleSheet, View } from 'react-native'
import { useNow } from '@/core/day/use-today'
import { FoodChips } from '@/features/food/food-chips'
import { eatNow } from '@/features/food/food-store'
import { mealForHour, mealLabel, type RecentFood } from '@/features/food/meal-rules'
import { QuietButton } from '@/ui/notebook/quiet-button'
import { TextBox } from '@/ui/screen/text-box'
import { Section } from './parts'
import type { AddSaves } from './use-add-saves'

const MOST_TYPED = 120

/** What was eaten, from the last foods or by its name. */
export function AteSection({ uid, foods, saves }: { uid: string; foods: RecentFood[]; saves: AddSaves }) {
  const meal = mealForHour(new Date(useNow()).getHours())
  const typed = saves.typed.food
  const setTyped = (text: string) => saves.type('food', text)
  const typedKey = `food:typed:${meal}:${typed.trim().toLowerCase()}`

  const save = (key: string, food: RecentFood | { name: string }) =>
    saves.save(key, (idFor, at) => eatNow(uid, food, meal, idFor, at))

  const saveTyped = async () => {
    if (!typed.trim()) saves.fail('What did you eat?')
    else if (await save(typedKey, { name: typed })) setTyped('')
  }
  return (
    <Section title={`I ate · ${mealLabel(meal)}`}>
      {foods.length > 0 && <FoodChips foods={foods} meal={meal} busy={saves.busy} onPick={save} />}
      <View style={styles.row}>
        <TextBox
          value={typed}
          onChangeText={setTyped}
          maxLength={MOST_TYPED}
          onSubmitEditing={() => typed.trim() && saveTyped()}
          submitBehavior="submit"
          returnKeyType="done"
          placeholder="What did you eat?"
          style={styles.input}
        />
        <QuietButton label="Save" saving={!!typed && saves.busy === typedKey} onPress={saveTyped} />
      </View>
    </Section>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  input: { flex: 1 },
})
