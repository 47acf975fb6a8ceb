import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { within } from '@/core/cut-text'
import { type Answer, mapAnswer } from '@/core/data/answer'
import { pressEach } from '@/core/data/presses'
import { useNow } from '@/core/day/use-today'
import { Gliding } from '@/ui/motion/gliding'
import { Card, CardHead } from '@/ui/notebook-kit'
import { type Action, Chip, ChipRow, ErrorLine, Soft, UndoLine } from '@/ui/screen-kit'
import { useStill } from '@/ui/use-still'
import { chipKey, FoodChips } from '../food-chips'
import { copyMeal, type Eaten, eatNow, MEAL_GONE, removeFoods } from '../food-store'
import { MEALS, type Meal, mealForHour, mealLabel, type RecentFood } from '../meal-rules'
import { useSteadyFoods } from '../use-steady-foods'
import { whenWord } from './day-rules'
import type { FoodPage } from './day-store'

type Props = {
  uid: string
  day: string
  today: string
  page: FoodPage
  /** What was eaten lately; null while that isn't known. */
  eaten: RecentFood[] | null
  /** What is pressed here: each press counts, however quickly they follow each other. */
  action: Action
  /** While foods below it are removed. */
  isStill: boolean
  reload: () => Promise<void>
}

const MOST_RECENT = 6

/**
 * What was done last, and under which ids the day lists it from then on. With the meal that was copied: that can't be copied once
 * more until it is taken back.
 */
type Done = { text: string; ids?: string[]; isListed?: true; undo?: Eaten['undo']; meal?: Meal }

const TAKEN_BACK: Done = { text: 'Taken back.' }

const FAILED = { ...MEAL_GONE, otherwise: 'Could not save this. Check your connection and try again.' }
const NOT_UNDONE = 'Could not undo it. Check your connection and try again.'

/** An earlier day's meal, or a food that is eaten often, once more with one tap. */
export function AgainCard({ uid, day, today, page, eaten, action, isStill, reload }: Props) {
  const hour = new Date(useNow()).getHours()
  const [done, setDone] = useState<Done | null>(null)
  const [copied, setCopied] = useState<Meal[]>([])
  const isSaved = page.entries.some(({ id }) => done?.ids?.includes(id))
  if (done && isSaved && !done.isListed) setDone({ ...done, isListed: true })
  // What was removed below is saved no longer.
  const said = done?.isListed && !isSaved ? TAKEN_BACK : done
  const isPressed = action.busy !== null
  const meal = mealForHour(hour)
  const likely = useSteadyFoods(eaten, meal, isPressed)
  const foods = useStill(day === today ? likely.slice(0, MOST_RECENT) : [], isStill, `${today} ${meal}`)
  const isListed = (one: Meal) => page.entries.some((entry) => entry.meal === one)
  // From then on its foods tell: once they are removed, it can be copied again.
  if (copied.some(isListed)) setCopied(copied.filter((one) => !isListed(one)))
  const isEaten = (one: Meal) => copied.includes(one) || isListed(one)
  const lacking = MEALS.flatMap((one) => {
    const from = page.earlier?.[one]?.date
    return from && !isEaten(one) ? [{ meal: one, from }] : []
  })
  const meals = useStill(lacking, isPressed || isStill)

  // Each keeps its own until it is pressed again: something else may have been saved since.
  const unsaved = [
    ...meals.map(({ meal: one, from }) => ({ key: `meal:${one}:${from}:${day}`, name: mealLabel(one) })),
    ...foods.map((food) => ({ key: chipKey(meal, food), name: food.name })),
  ].filter(({ key }) => action.errorOf(key))
  const names = within(unsaved.map(({ name }) => name).join(', '))
  // A meal that isn't offered any more is there after all.
  const isThere = !unsaved[0] && action.errorAt?.startsWith('meal:')
  const named = unsaved[0] && action.errorAt !== 'undo' ? `${names}: ${action.errorOf(unsaved[0].key)}` : action.error
  const problem = isThere ? null : named
  if (meals.length === 0 && foods.length === 0 && !done && !problem) return null

  const save = (key: string, write: () => Promise<Answer<Done>>) => {
    const press = async () => {
      const saved = await write()
      if (saved.state !== 'ready') return saved
      const { meal: one } = saved.value
      if (one) setCopied((before) => [...before, one])
      setDone(saved.value)
      return saved
    }
    void action.run(key, press, { failed: FAILED, after: reload })
  }
  const undo = ({ undo: takeBack, meal: one }: Done) => {
    if (!takeBack || isPressed) return
    void action.run('undo', takeBack, {
      failed: NOT_UNDONE,
      feel: 'tap',
      after: () => {
        setCopied((before) => before.filter((other) => other !== one))
        setDone(TAKEN_BACK)
        return reload()
      },
    })
  }

  const eat = (key: string, food: RecentFood): void =>
    save(key, () =>
      pressEach(
        `${uid} ${day} ${key}`,
        'food_logs',
        (id) => eatNow(uid, food, meal, id),
        () => eat(key, food),
      ),
    )
  const copy = (one: Meal, from: string) => async () =>
    mapAnswer(await copyMeal(uid, from, one, day), (ids) => ({
      text: `${mealLabel(one)} as ${whenWord(from, day)}: ${ids.length === 1 ? '1 thing' : `${ids.length} things`} saved.`,
      ids,
      undo: () => removeFoods(ids),
      meal: one,
    }))
  return (
    <Card style={styles.card}>
      <CardHead title="Again" />
      {meals.length > 0 && (
        <ChipRow>
          {meals.map(({ meal: one, from }) => {
            const key = `meal:${one}:${from}:${day}`
            return (
              <Chip
                key={key}
                once
                icon="copy-outline"
                label={`${mealLabel(one)} as ${whenWord(from, day)}`}
                disabled={isEaten(one)}
                saving={action.isBusy(key)}
                onPress={() => save(key, copy(one, from))}
              />
            )
          })}
        </ChipRow>
      )}
      {foods.length > 0 && (
        <>
          <Soft size={13.5} text={`One tap saves it to ${mealLabel(meal).toLowerCase()}, as last time.`} />
          <FoodChips foods={foods} meal={meal} isBusy={action.isBusy} onPick={eat} />
        </>
      )}
      {said && (
        <Gliding>
          <UndoLine
            text={said.text}
            label={action.isBusy('undo') ? 'Undoing' : 'Undo'}
            disabled={isPressed}
            onUndo={said.undo ? () => undo(said) : null}
          />
        </Gliding>
      )}
      <ErrorLine text={problem} />
    </Card>
  )
}

const styles = StyleSheet.create({ card: { gap: 12 } })
