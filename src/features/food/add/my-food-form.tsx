import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { cover } from '@/core/data/unanswered'
import { uuidv4 } from '@/core/ids'
import { onlyFigure } from '@/core/numbers'
import { useFontScale } from '@/platform/text-size'
import { useShutsForm } from '@/ui/fields-shut'
import { ButtonRow } from '@/ui/foot'
import { Card, PrintedButton, QuietButton } from '@/ui/notebook-kit'
import { ErrorLine, LinkText, Soft, TextBox, useAction } from '@/ui/screen-kit'
import type { FoodHit } from '../food-hit'
import { folded } from '../meal-rules'
import { figureOf, parseLarge } from './entry-rules'
import { addMyFood } from './my-foods-store'

const EMPTY = { brand: '', kcal: '', protein: '', carbs: '', fat: '', serving: '' }

const FIGURES = [
  ['kcal', 'kcal per 100 g'],
  ['protein', 'Protein g per 100 g'],
  ['carbs', 'Carbs g per 100 g'],
  ['fat', 'Fat g per 100 g'],
  ['serving', 'One serving, in g'],
] as const

export type MyFoodState = ReturnType<typeof useMyFood>

type Added = {
  onAdded: (food: FoodHit) => void
  /** The sheet is still open on which it was added. */
  onPicked: (food: FoodHit) => void
}

/** A food that somebody reads from its pack. A name that is typed anew folds the form away, and its figures stay. */
export function useMyFood(uid: string, visible: boolean, { onAdded, onPicked }: Added) {
  const [isOpen, setOpen] = useState(false)
  const [texts, setTexts] = useState(EMPTY)
  const [id, setId] = useState(uuidv4)
  /** What couldn't be saved, for the next try: nobody reads a pack twice. */
  const [unsaved, setUnsaved] = useState<{ name: string; texts: typeof EMPTY; id: string } | null>(null)
  const action = useAction({ form: `my food ${id}`, shown: visible })
  // The foods that are kept already show once it is folded.
  useEffect(() => (isOpen ? cover('my_foods', () => id) : undefined), [isOpen, id])
  /** What comes next is another food, also where this one's answer got lost. */
  const reset = () => {
    setOpen(false)
    setTexts(EMPTY)
    setId(uuidv4)
  }
  if (!visible && (isOpen || texts !== EMPTY)) reset()

  const save = async (name: string) => {
    const input = {
      name,
      brand: texts.brand,
      kcal100: figureOf(texts.kcal, parseLarge),
      protein100: figureOf(texts.protein),
      carbs100: figureOf(texts.carbs),
      fat100: figureOf(texts.fat),
      servingG: figureOf(texts.serving, parseLarge),
    }
    let pick = () => {}
    const write = async () => {
      const added = await addMyFood(uid, input, id)
      if ('error' in added) return added.error
      onAdded(added.food)
      pick = () => onPicked(added.food)
      return null
    }
    const close = () => {
      reset()
      pick()
    }
    const isSaved = await action.run('add', write, { close })
    setUnsaved(isSaved ? null : { name, texts, id })
  }
  return {
    isOpen,
    texts,
    change: (part: Partial<typeof EMPTY>) => {
      action.say(null)
      setTexts({ ...texts, ...part })
    },
    open: (name: string) => {
      action.say(null)
      if (unsaved && folded(unsaved.name) === folded(name) && texts === EMPTY) {
        setTexts(unsaved.texts)
        setId(unsaved.id)
      }
      setOpen(true)
    },
    fold: () => setOpen(false),
    drop: () => {
      reset()
      setUnsaved(null)
      action.say(null)
    },
    save,
    /** Something was read from the pack that would be lost: the card says so, and opens for that. */
    holdsBack: () => {
      const holds = Object.values(texts).some((text) => text.trim() !== '')
      if (holds) {
        setOpen(true)
        action.say('Save it to My foods first, or press Not now.')
      }
      return holds
    },
    isSaving: action.busy !== null,
    error: action.error,
  }
}

/** Offers to keep what wasn't found, under the name by which it was looked for. */
export function MyFoodForm({ name, food }: { name: string; food: MyFoodState }) {
  const { texts, change } = food
  const fontScale = useFontScale()
  // Its name is typed outside of its card.
  useShutsForm(food.isSaving)
  if (!food.isOpen) return <LinkText icon="add" label={`Add "${name}" to My foods`} onPress={() => food.open(name)} />
  return (
    <Card style={styles.card}>
      <Soft text="From the pack: the figures per 100 g. Leave out what it does not say." />
      <TextBox
        placeholder="Brand, if any"
        maxLength={120}
        value={texts.brand}
        onChangeText={(brand) => change({ brand })}
      />
      <View style={styles.figures}>
        {FIGURES.map(([key, label]) => (
          <TextBox
            key={key}
            placeholder={label}
            keyboardType="decimal-pad"
            maxLength={7}
            value={texts[key]}
            onChangeText={(text) => change(Object.fromEntries([[key, onlyFigure(text)]]))}
            style={{ flexGrow: 1, flexBasis: 130 * fontScale, minWidth: 0 }}
          />
        ))}
      </View>
      <ErrorLine text={food.error} />
      <ButtonRow>
        <QuietButton label="Not now" onPress={food.drop} />
        <PrintedButton small label="Save to My foods" loading={food.isSaving} onPress={() => void food.save(name)} />
      </ButtonRow>
    </Card>
  )
}

const styles = StyleSheet.create({
  card: { gap: 10 },
  figures: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
})
