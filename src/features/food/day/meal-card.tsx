import { StyleSheet, View } from 'react-native'
import { kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Card } from '@/ui/notebook-kit'
import { type Action, RowError, Soft } from '@/ui/screen-kit'
import { StillRows } from '@/ui/still-rows'
import { FoodPicture } from '../food-picture'
import { FoodRow, RowButton } from '../food-row'
import { type Meal, mealLabel } from '../meal-rules'
import { entryLine, type FoodEntry, nothingWords } from './day-rules'

type Props = {
  meal: Meal
  entries: FoodEntry[]
  isToday: boolean
  showsCalories: boolean
  /** By the entry's id. */
  removing: Action
  onAdd: () => void
  onRemove: (entry: FoodEntry) => void
}

/** What was eaten at one meal. */
export function MealCard({ meal, entries, isToday, showsCalories, removing, onAdd, onRemove }: Props) {
  const look = useNotebook()
  const label = mealLabel(meal)
  return (
    <Card style={styles.card}>
      <View style={styles.head}>
        <Text role="heading" aria-level={2} style={[kicker(look), styles.label]}>
          {label}
        </Text>
        <RowButton icon="add" color={look.ink} label={`Add to ${label.toLowerCase()}`} onPress={onAdd} />
      </View>
      <StillRows ruled empty={<Soft text={nothingWords(isToday)} />}>
        {entries.map((entry) => (
          <View key={entry.id}>
            <FoodRow
              start={<FoodPicture photoPath={entry.photo_path} imageUrl={entry.image_url} />}
              name={entry.name}
              line={entryLine(entry, showsCalories)}
              end={
                <RowButton
                  icon="close"
                  label={`Remove ${entry.name}`}
                  busy={removing.isBusy(entry.id)}
                  onPress={() => onRemove(entry)}
                />
              }
            />
            <RowError text={removing.errorOf(entry.id)} />
          </View>
        ))}
      </StillRows>
    </Card>
  )
}

const styles = StyleSheet.create({
  card: { paddingVertical: 10 },
  head: { flexDirection: 'row', alignItems: 'center' },
  label: { flex: 1 },
})
