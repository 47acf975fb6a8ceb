import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { tap } from '@/ui/haptics'
import { Icon, type IconName } from '@/ui/icon'
import { Card, Rule } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { Soft } from '@/ui/screen-kit'
import { FoodPicture } from '../food-picture'
import { type Meal, mealLabel } from '../meal-rules'
import { entryLine, type FoodEntry } from './day-rules'

type Props = {
  meal: Meal
  entries: FoodEntry[]
  showsCalories: boolean
  /** The id of the entry that is being removed. */
  removing: string | null
  onAdd: () => void
  onRemove: (entry: FoodEntry) => void
}

/** What was eaten at one meal. */
export function MealCard({ meal, entries, showsCalories, removing, onAdd, onRemove }: Props) {
  const look = useNotebook()
  const label = mealLabel(meal)
  return (
    <Card style={styles.card}>
      <View style={styles.head}>
        <Text role="heading" aria-level={2} style={[kicker(look), styles.words]}>
          {label}
        </Text>
        <RowButton icon="add" color={look.ink} label={`Add to ${label.toLowerCase()}`} onPress={onAdd} />
      </View>
      {entries.length === 0 && <Soft text="Nothing yet" />}
      {entries.map((entry, place) => (
        <View key={entry.id}>
          {place > 0 && <Rule />}
          <Entry
            entry={entry}
            showsCalories={showsCalories}
            isLeaving={removing === entry.id}
            onRemove={() => onRemove(entry)}
          />
        </View>
      ))}
    </Card>
  )
}

type EntryProps = { entry: FoodEntry; showsCalories: boolean; isLeaving: boolean; onRemove: () => void }

function Entry({ entry, showsCalories, isLeaving, onRemove }: EntryProps) {
  const look = useNotebook()
  const line = entryLine(entry, showsCalories)
  return (
    <View style={styles.entry}>
      <FoodPicture photoPath={entry.photo_path} imageUrl={entry.image_url} />
      <View style={styles.words}>
        <Text numberOfLines={1} style={face(look, 'semibold', 15, { lineHeight: 21 })}>
          {entry.name}
        </Text>
        {!!line && <Soft size={13} text={line} />}
      </View>
      {isLeaving ? (
        <View style={styles.button}>
          <ActivityIndicator size="small" color={look.inkSoft} />
        </View>
      ) : (
        <RowButton icon="close" color={look.inkFaint} label={`Remove ${entry.name}`} onPress={onRemove} />
      )}
    </View>
  )
}

type ButtonProps = { icon: IconName; color: string; label: string; onPress: () => void }

function RowButton({ icon, color, label, onPress }: ButtonProps) {
  return (
    <Pressable
      role="button"
      aria-label={label}
      hitSlop={4}
      onPress={() => {
        tap()
        onPress()
      }}
      style={({ pressed }) => [styles.button, pressed && styles.pressed]}
    >
      <Icon name={icon} size={20} color={color} />
    </Pressable>
  )
}

const styles = StyleSheet.create({
  card: { paddingVertical: 10 },
  head: { flexDirection: 'row', alignItems: 'center' },
  words: { flex: 1 },
  entry: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 44 },
  // Its glyph ends where the card's texts do.
  button: { width: 36, height: 36, marginRight: -8, alignItems: 'center', justifyContent: 'center' },
  pressed: { opacity: 0.5 },
})
