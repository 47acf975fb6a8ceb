import { StyleSheet, View } from 'react-native'
import { within } from '@/core/cut-text'
import type { Load } from '@/core/data/use-load'
import { setShowCalories } from '@/features/health/show-calories'
import type { useShowCalories } from '@/features/health/use-show-calories'
import { toast } from '@/ui/motion-kit'
import { Card, SwitchRow } from '@/ui/notebook-kit'
import { ErrorLine, Soft, useAction } from '@/ui/screen-kit'
import { EmptyState, LoadError } from '@/ui/states'
import { useOnceStill } from '@/ui/use-once-still'
import { MEALS, type Meal, type RecentFood } from '../meal-rules'
import { entriesForMeal } from '../totals-rules'
import { AgainCard } from './again-card'
import type { FoodEntry } from './day-rules'
import { type FoodPage, removeEntry } from './day-store'
import { MealCard } from './meal-card'
import { TotalsCard } from './totals-card'
import { WeekCard } from './week-card'

type Calories = ReturnType<typeof useShowCalories>

type Props = {
  uid: string
  day: string
  today: string
  page: FoodPage
  load: Load<FoodPage>
  eaten: RecentFood[] | null
  calories: Calories
  /** What the last save has to say. */
  note: string | null
  onAdd: (meal: Meal | null) => void
  onDay: (day: string) => void
}

export function FoodDay({ uid, day, today, page, load, eaten, calories, note, onAdd, onDay }: Props) {
  const removing = useAction({ perKey: true })
  const again = useAction({ perKey: true, form: `food again ${uid}` })
  const { entries, week } = page
  const { shows } = calories
  // What an empty day says comes up once nobody is on their way to another food.
  const wasEmpty = useOnceStill(entries.length === 0)

  const remove = (entry: FoodEntry) => {
    const write = async () => {
      const removed = await removeEntry(entry)
      if (removed.state === 'ready') toast.show({ text: `${within(entry.name)} removed.`, undo: removed.value })
      return removed
    }
    void removing.run(entry.id, write, {
      feel: 'tap',
      failed: 'Could not remove that. It is still in your log. Try again.',
      after: () => load.change((now) => ({ ...now, entries: now.entries.filter(({ id }) => id !== entry.id) })),
    })
  }
  return (
    <>
      <TotalsCard day={day} today={today} entries={entries} showsCalories={shows} isTapped={eaten?.length !== 0} />
      {week ? (
        <WeekCard
          week={week}
          day={day}
          today={today}
          showsCalories={shows}
          isPressed={again.busy !== null}
          onDay={onDay}
        />
      ) : (
        <View style={styles.failed}>
          <LoadError compact title="Couldn't load this week" onRetry={load.reload} />
        </View>
      )}
      {!!note && <Soft text={note} style={styles.note} />}
      <AgainCard
        uid={uid}
        day={day}
        today={today}
        page={page}
        eaten={eaten}
        action={again}
        isStill={removing.busy !== null}
        reload={load.reload}
      />
      {wasEmpty && entries.length === 0 ? (
        <EmptyState
          icon="nutrition-outline"
          title={day === today ? 'Nothing eaten yet today' : 'Nothing logged that day'}
          subtitle="Add what you had. A name on its own is enough, the numbers are optional."
          action={{ label: 'Add food', onPress: () => onAdd(null) }}
        />
      ) : (
        MEALS.map((meal) => (
          <MealCard
            key={meal}
            meal={meal}
            entries={entriesForMeal(entries, meal)}
            isToday={day === today}
            showsCalories={shows}
            removing={removing}
            onAdd={() => onAdd(meal)}
            onRemove={remove}
          />
        ))
      )}
      {calories.choice !== null && <CaloriesCard uid={uid} shows={calories.choice} />}
    </>
  )
}

function CaloriesCard({ uid, shows }: { uid: string; shows: boolean }) {
  const action = useAction({ form: `calories of ${uid}` })
  return (
    <Card>
      <SwitchRow
        title="Show calorie numbers"
        line={
          shows ? 'Figures show where they are known.' : 'Your meals are kept without figures. Turn this on any time.'
        }
        value={shows}
        disabled={action.busy !== null}
        onChange={(show) => void action.run('show', () => setShowCalories(uid, show), { feel: 'tap' })}
      />
      <ErrorLine text={action.error} />
    </Card>
  )
}

const styles = StyleSheet.create({
  failed: { marginBottom: 14 },
  note: { marginBottom: 14 },
})
