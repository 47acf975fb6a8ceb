import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { type Answer, mapAnswer } from '@/core/data/answer'
import { pressOnce } from '@/core/data/presses'
import { useNow } from '@/core/day/use-today'
import { Gliding } from '@/ui/motion/gliding'
import { Card, CardHead } from '@/ui/notebook-kit'
import { Chip, ChipRow, ErrorLine, Soft, UndoLine, useAction } from '@/ui/screen-kit'
import { FoodChips } from '../food-chips'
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
  reload: () => Promise<void>
}

const MOST_RECENT = 6

type Done = Omit<Eaten, 'undo'> & Partial<Eaten>

const FAILED = { ...MEAL_GONE, otherwise: 'Could not save this. Check your connection and try again.' }
const NOT_UNDONE = 'Could not undo it. Check your connection and try again.'

/** An earlier day's meal, or a food that is eaten often, once more with one tap. */
export function AgainCard({ uid, day, today, page, eaten, reload }: Props) {
  const hour = new Date(useNow()).getHours()
  const action = useAction()
  const [done, setDone] = useState<Done | null>(null)
  const meal = mealForHour(hour)
  const likely = useSteadyFoods(eaten, meal, action.busy !== null)
  const foods = day === today ? likely.slice(0, MOST_RECENT) : []
  const meals = MEALS.flatMap((one) => {
    const from = page.earlier?.[one]?.date
    return from && page.entries.every((entry) => entry.meal !== one) ? [{ meal: one, from }] : []
  })
  if (meals.length === 0 && foods.length === 0 && !done && !action.error) return null

  // The day is loaded anew before the next tap counts: until then it seems to lack what was just saved.
  const save = (key: string, write: (id: string) => Promise<Answer<Eaten>>) => {
    const press = async () => {
      const saved = await pressOnce(`${uid} ${day} ${key}`, 'food_logs', write, () => save(key, write))
      if (saved.state === 'ready') setDone(saved.value)
      return saved
    }
    void action.run(key, press, { failed: FAILED, after: reload })
  }
  const undo = (takeBack: Eaten['undo']) =>
    void action.run('undo', takeBack, {
      failed: NOT_UNDONE,
      feel: 'tap',
      after: () => {
        setDone({ text: 'Taken back.' })
        return reload()
      },
    })

  const copy = (one: Meal, from: string) => async (id: string) =>
    mapAnswer(await copyMeal(uid, from, one, day, id), (ids) => ({
      text: `${mealLabel(one)} as ${whenWord(from, day)}: ${ids.length === 1 ? '1 thing' : `${ids.length} things`} saved.`,
      undo: () => removeFoods(ids),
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
                saving={action.busy === key}
                onPress={() => save(key, copy(one, from))}
              />
            )
          })}
        </ChipRow>
      )}
      {foods.length > 0 && (
        <>
          <Soft size={13.5} text={`One tap saves it to ${mealLabel(meal).toLowerCase()}, as last time.`} />
          <FoodChips
            foods={foods}
            meal={meal}
            busy={action.busy}
            onPick={(key, food) => save(key, (id) => eatNow(uid, food, meal, id))}
          />
        </>
      )}
      {done && (
        <Gliding>
          <UndoLine
            text={done.text}
            label={action.busy === 'undo' ? 'Undoing' : 'Undo'}
            disabled={action.busy !== null}
            onUndo={done.undo ? () => done.undo && undo(done.undo) : null}
          />
        </Gliding>
      )}
      <ErrorLine text={action.error} />
    </Card>
  )
}

const styles = StyleSheet.create({ card: { gap: 12 } })
