import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Chip } from '@/ui/notebook-kit'
import { ChipRow, LinkText, SheetTitle, TextBox } from '@/ui/screen-kit'
import { StillRows } from '@/ui/still-rows'
import { countStep, countWords, dishById, MOST_COUNT } from './dish-rules'
import { unitLabel } from './dish-table'
import { addedDish, dishName, LONGEST_WORD, SHORTEST_WORD, type SheetDish, suggestions, typedDish } from './named-meal'

type Props = {
  dishes: SheetDish[]
  onChange: (dishes: SheetDish[]) => void
  /** What is being typed below the others, to be added. */
  typed: string
  onType: (text: string) => void
}

/** The person looks over every dish, and adds what is missing. */
export const ConfirmStep = ({ dishes, onChange, typed, onType }: Props) => (
  <View style={styles.step}>
    <SheetTitle text="Is this right? Fix anything that is off." />
    <StillRows>
      {dishes.map((dish) => (
        <DishCard
          key={dish.key}
          dish={dish}
          onChange={(part) => onChange(dishes.map((other) => (other === dish ? { ...dish, ...part } : other)))}
          onRemove={() => onChange(dishes.filter((other) => other !== dish))}
        />
      ))}
    </StillRows>
    <AddDish text={typed} onType={onType} onAdd={(dish) => onChange([...dishes, dish])} />
  </View>
)

type DishProps = {
  dish: SheetDish
  onChange: (part: Partial<Pick<SheetDish, 'unit' | 'count'>>) => void
  onRemove: () => void
}

function DishCard({ dish, onChange, onRemove }: DishProps) {
  const look = useNotebook()
  const { unit, count } = dish
  const row = dishById(dish.id)
  const step = countStep(unit)
  const name = dishName(dish)
  return (
    <View role="group" aria-label={name} style={[styles.dish, { borderColor: look.line }]}>
      <View style={styles.head}>
        <Text numberOfLines={2} style={face(look, 'semibold', 15.5, styles.name)}>
          {name}
        </Text>
        {dish.low && (
          <Text style={face(look, 'medium', 13, { color: look.amberText, flexShrink: 0, lineHeight: 18 })}>
            Not sure
          </Text>
        )}
      </View>
      {row && (
        <View style={styles.count}>
          <Chip label="Less" onPress={() => onChange({ count: Math.min(count, Math.max(step, count - step)) })} />
          <Text aria-live="polite" style={face(look, 'bold', 15, styles.number)}>
            {countWords(count)}
          </Text>
          <Chip label="More" onPress={() => onChange({ count: Math.min(MOST_COUNT, count + step) })} />
        </View>
      )}
      <View style={styles.last}>
        <ChipRow style={styles.units}>
          {row?.units.map((choice) => (
            <Chip
              key={choice.unit}
              small
              label={unitLabel(choice.unit)}
              selected={choice.unit === unit}
              onPress={() => onChange({ unit: choice.unit })}
            />
          ))}
        </ChipRow>
        <LinkText tone="quiet" label="Remove" spoken={`Remove ${name}`} onPress={onRemove} style={styles.remove} />
      </View>
    </View>
  )
}

type AddProps = { text: string; onType: (text: string) => void; onAdd: (dish: SheetDish) => void }

function AddDish({ text, onType, onAdd }: AddProps) {
  const typed = text.trim()
  const add = (dish: SheetDish) => {
    onAdd(dish)
    onType('')
  }
  return (
    <View style={styles.adding}>
      <TextBox
        placeholder="Add a dish, like daal or naan"
        maxLength={LONGEST_WORD}
        value={text}
        onChangeText={onType}
      />
      {typed.length >= SHORTEST_WORD && (
        <ChipRow>
          {suggestions(text).map(({ id, name }) => (
            <Chip key={id} label={name} onPress={() => add(addedDish(id))} />
          ))}
          <Chip label={`Something else: ${typed}`} onPress={() => add(typedDish(text))} />
        </ChipRow>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  step: { gap: 12 },
  dish: { gap: 12, borderWidth: 1, borderRadius: 14, padding: 14 },
  head: { flexDirection: 'row', alignItems: 'baseline', justifyContent: 'space-between', gap: 12 },
  name: { flexShrink: 1, lineHeight: 21 },
  count: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  number: { minWidth: 64, flexShrink: 1, lineHeight: 21, textAlign: 'center' },
  last: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  units: { flex: 1 },
  remove: { alignSelf: 'center' },
  adding: { gap: 10 },
})
