import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { onlyFigure } from '@/core/numbers'
import { useFontScale } from '@/platform/text-size'
import { Folding } from '@/ui/motion/folding'
import { Card } from '@/ui/notebook-kit'
import { Chip, ChipRow, Field, SearchField, Soft, StepButton } from '@/ui/screen-kit'
import { useRoomFor } from '@/ui/use-room'
import type { FoodHit } from '../food-hit'
import { FoodPicture } from '../food-picture'
import { FoodRow, RowButton } from '../food-row'
import { MEALS, mealLabel } from '../meal-rules'
import { figuresLine } from './entry-rules'
import { FavouriteStar } from './favourite-star'
import { NamingOffer } from './naming-offer'
import { PhotoRow } from './photo-row'
import { portionsFor, portionText } from './portion-rules'
import type { AddFormState } from './use-add-form'
import type { useAddPhoto } from './use-add-photo'
import type { KeptFoods } from './use-kept-foods'

type Props = {
  uid: string
  add: AddFormState
  photo: ReturnType<typeof useAddPhoto>
  kept: KeptFoods
  searching: boolean
  onSearch: () => void
  photosReady: boolean
  showsNumbers: boolean
  onType: (text: string) => void
  onNumbersOff: () => void
}

/** With less above the keyboard, what is found comes first. */
const ROOM_FOR_ALL = 560

/** What is being added: its meal, its name or pick, the portion and the figures. */
export function EntryFields({
  uid,
  add,
  photo,
  kept,
  searching,
  onSearch,
  photosReady,
  showsNumbers,
  onType,
  onNumbersOff,
}: Props) {
  const { form, change } = add
  const { food, recent, portion } = form
  /** Somebody writes into a field below the name: it must not fold away under them. */
  const [details, setDetails] = useState(false)
  const inDetails = { onFocus: () => setDetails(true) }
  const roomy = useRoomFor(ROOM_FOR_ALL)
  const looks = !food && !recent && form.text.trim() !== '' && !details
  const line = showsNumbers ? figuresLine(form) : null
  // Below each other where larger texts need the room.
  const figure = { flexGrow: 1, flexBasis: 130 * useFontScale(), minWidth: 0, marginBottom: 0 }
  return (
    <View style={styles.column}>
      <ChipRow>
        {MEALS.map((meal) => (
          <Chip key={meal} label={mealLabel(meal)} selected={meal === add.meal} onPress={() => change({ meal })} />
        ))}
      </ChipRow>
      <View style={styles.row}>
        <SearchField
          placeholder="What did you eat?"
          returnKeyType="done"
          autoCapitalize="sentences"
          maxLength={200}
          value={form.text}
          onChangeText={onType}
          busy={searching}
          onSubmitEditing={onSearch}
          onFocus={() => setDetails(false)}
          style={styles.grows}
        />
        {photosReady && <StepButton icon="camera-outline" label="Add a photo" onPress={photo.choose} />}
      </View>
      {form.photo && <PhotoRow photo={form.photo} onRemove={photo.remove} />}
      {form.photo && showsNumbers && (
        <NamingOffer key={form.photo.uri} uid={uid} photo={form.photo} onSave={add.add} onNumbersOff={onNumbersOff} />
      )}
      <Folding folded={looks && !roomy}>
        <View style={styles.details}>
          <Soft size={13} text="Numbers from Open Food Facts. A name on its own is a perfectly good entry." />
          {food && <PickedFood food={food} kept={kept} showsNumbers={showsNumbers} onDrop={add.dropPick} />}
          <Field
            label="Portion"
            placeholder={`e.g. ${food?.serving ?? '250 g or one bowl'}`}
            maxLength={60}
            {...inDetails}
            value={portion}
            onChangeText={(text) => change({ portion: text, filled: false })}
            style={styles.field}
          />
          {food && (
            <ChipRow>
              {portionsFor(food).map((choice) => {
                const text = portionText(choice)
                return (
                  <Chip
                    key={text}
                    label={choice.label}
                    selected={portion.trim() === text}
                    onPress={() => change({ portion: text, filled: true })}
                  />
                )
              })}
            </ChipRow>
          )}
          {line && <Soft text={line} />}
          {!food && !recent && (
            <View style={styles.figures}>
              {showsNumbers && (
                <Field
                  label="Calories"
                  placeholder="kcal, if you know"
                  keyboardType="decimal-pad"
                  maxLength={6}
                  {...inDetails}
                  value={form.kcal}
                  onChangeText={(text) => change({ kcal: onlyFigure(text) })}
                  style={figure}
                />
              )}
              <Field
                label="Protein in grams"
                placeholder="protein g"
                keyboardType="decimal-pad"
                maxLength={5}
                {...inDetails}
                value={form.protein}
                onChangeText={(text) => change({ protein: onlyFigure(text) })}
                style={figure}
              />
            </View>
          )}
        </View>
      </Folding>
    </View>
  )
}

type PickedProps = { food: FoodHit; kept: KeptFoods; showsNumbers: boolean; onDrop: () => void }

function PickedFood({ food, kept, showsNumbers, onDrop }: PickedProps) {
  const { name, brand, imageUrl, kcal100 } = food
  const figure = kcal100 === null ? 'No calorie figure' : `${Math.round(kcal100)} kcal per 100 g`
  return (
    <Card style={styles.picked}>
      <FoodRow
        start={<FoodPicture imageUrl={imageUrl} />}
        name={name}
        line={showsNumbers ? figure : (brand ?? '')}
        end={
          <>
            <FavouriteStar food={food} kept={kept} />
            <RowButton icon="close" label={`Take out ${name}`} onPress={onDrop} />
          </>
        }
      />
    </Card>
  )
}

const styles = StyleSheet.create({
  column: { gap: 10, marginBottom: 16 },
  details: { gap: 10 },
  field: { marginBottom: 0 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  grows: { flex: 1, minWidth: 0 },
  figures: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
  picked: { paddingVertical: 10, marginBottom: 0 },
})
