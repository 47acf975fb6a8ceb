import { useCallback, useState } from 'react'
import { View } from 'react-native'
import type { TodayFacts } from '@/core/places'
import { useVisit } from '@/core/use-visit'
import { statusOn } from '@/features/habit-rows/streak-rules'
import { Card, DidIt } from '@/ui/notebook-kit'
import { RowError } from '@/ui/screen-kit'
import { useTicks } from '../use-ticks'
import { CardTop, HabitRows } from './habit-rows'
import { plannedAfterPage } from './open-rules'

const NOBODY: ReadonlySet<string> = new Set()

/** The habits that were to follow today's page, to tick at once. */
export function AfterPageHabits({ uid, date: today, habits, habitWritten }: TodayFacts) {
  const { errorOf, set } = useTicks(uid, {
    failed: "That didn't save. Check your connection and try again.",
    written: habitWritten,
  })
  /** Kept here: they stay, crossed out, until the screen is come back to. */
  const [kept, setKept] = useState(NOBODY)
  useVisit(useCallback(() => setKept(NOBODY), []))

  const statusOf = (habitId: string) => statusOn(habits.find(({ id }) => id === habitId)?.logs ?? [], today)
  const isDone = (habitId: string) => statusOf(habitId) === 'done'
  const shown = plannedAfterPage(habits, today).filter(({ id }) => kept.has(id) || statusOf(id) === null)
  if (shown.length === 0) return null

  const tick = (habitId: string) => {
    setKept(new Set([...kept, habitId]))
    return set(habitId, today, isDone(habitId) ? null : 'done')
  }
  return (
    <Card>
      <CardTop title="After writing" text="You planned these for after today's page." />
      <HabitRows habits={shown} withIcon isDone={({ id }) => isDone(id)}>
        {({ id, name }) => (
          <View style={{ maxWidth: '100%' }}>
            <DidIt
              state={isDone(id) ? 'done' : 'todo'}
              words="Kept"
              label={`Kept ${name} today`}
              onPress={() => tick(id)}
            />
            <RowError text={errorOf(id, today)} />
          </View>
        )}
      </HabitRows>
    </Card>
  )
}
