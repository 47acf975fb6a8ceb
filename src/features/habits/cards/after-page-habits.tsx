import { useCallback, useState } from 'react'
import { ActivityIndicator } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import type { TodayFacts } from '@/core/places'
import { useVisit } from '@/core/use-visit'
import { statusOn } from '@/features/growth/streak-rules'
import { tap } from '@/ui/haptics'
import { Card, TickBox } from '@/ui/notebook-kit'
import { ErrorLine, useAction } from '@/ui/screen-kit'
import { tickToday } from '../ticks-store'
import { CardTop, HabitRows } from './habit-rows'
import { plannedAfterPage } from './open-rules'

const NOBODY: ReadonlySet<string> = new Set()

/** The habits that were to follow today's page, to tick at once. */
export function AfterPageHabits({ uid, date: today, habits, habitWritten }: TodayFacts) {
  const look = useNotebook()
  const action = useAction()
  /** Kept here: they stay, crossed out, until the screen is come back to. */
  const [kept, setKept] = useState(NOBODY)
  useVisit(useCallback(() => setKept(NOBODY), []))

  const statusOf = (habitId: string) => statusOn(habits.find(({ id }) => id === habitId)?.logs ?? [], today)
  const shown = plannedAfterPage(habits, today).filter(({ id }) => kept.has(id) || statusOf(id) === null)
  if (shown.length === 0) return null

  const tick = (habitId: string) => {
    tap()
    return action.run(habitId, () => tickToday(uid, habitId, today), {
      failed: "That didn't save. Check your connection and try again.",
      after: () => {
        setKept(new Set([...kept, habitId]))
        habitWritten(habitId, today, 'done')
      },
    })
  }
  return (
    <Card>
      <CardTop title="After writing" text="You planned these for after today's page." />
      <HabitRows habits={shown} withIcon isDone={({ id }) => statusOf(id) === 'done'}>
        {({ id, name }) =>
          action.busy === id ? (
            <ActivityIndicator size="small" color={look.inkSoft} />
          ) : statusOf(id) === 'done' ? (
            <Text style={face(look, 'semibold', 13.5, { lineHeight: 18, color: look.inkSoft })}>Kept</Text>
          ) : (
            <TickBox state="todo" label={`Kept ${name} today`} onPress={() => tick(id)} />
          )
        }
      </HabitRows>
      <ErrorLine text={action.error} />
    </Card>
  )
}
