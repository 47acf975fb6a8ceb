import { StyleSheet, View } from 'react-native'
import { useNow } from '@/core/day/use-today'
import { removeFood, saveFood } from '@/features/food/food-store'
import { mealForHour, mealLabel, type RecentFood } from '@/features/food/meal-rules'
import { Chip } from '@/ui/notebook/chip'
import { QuietButton } from '@/ui/notebook/quiet-button'
import { TextBox } from '@/ui/screen/text-box'
import { ChipRow } from '@/ui/screen-kit'
import { Section } from './parts'
import type { AddSaves } from './use-add-saves'

const MOST_TYPED = 120

const folded = (text: string) => text.trim().toLowerCase()

/** What was eaten, from the last foods or by its name. */
export function AteSection({ uid, foods, saves }: { uid: string; foods: RecentFood[]; saves: AddSaves }) {
  const meal = mealForHour(new Date(useNow()).getHours())
  const typed = saves.typed.food
  const setTyped = (text: string) => saves.type('food', text)
  const typedKey = `food:typed:${meal}:${folded(typed)}`

  const save = (key: string, food: RecentFood | { name: string }) =>
    saves.save(key, async (idFor, at) => {
      const id = idFor('food')
      const error = await saveFood(uid, food, meal, id, at)
      if (error) return { error }
      const text = `Saved to ${mealLabel(meal).toLowerCase()}: ${food.name.trim()}.`
      return { text, undo: () => removeFood(id) }
    })

  const saveTyped = async () => {
    if (!typed.trim()) saves.fail('What did you eat?')
    else if (await save(typedKey, { name: typed })) setTyped('')
  }
  return (
    <Section title={`I ate · ${mealLabel(meal)}`}>
      {foods.length > 0 && (
        <ChipRow>
          {foods.map((food) => {
            const key = `food:${meal}:${folded(food.name)}:${food.portion ?? ''}`
            const label = food.portion ? `${food.name}, ${food.portion}` : food.name
            return <Chip key={key} label={label} saving={saves.busy === key} onPress={() => save(key, food)} />
          })}
        </ChipRow>
      )}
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
