import { useEffect, useState } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { useNotebook } from '@/core/look/notebook'
import type { TodayFacts } from '@/core/places'
import { addDays } from '@/features/growth/streak-rules'
import { store } from '@/platform/store'
import { Card, InkAction } from '@/ui/notebook-kit'
import { ErrorLine, LinkText, useAction } from '@/ui/screen-kit'
import { type DayStatus, setPastStatus } from '../ticks-store'
import { CardTop, HabitRows } from './habit-rows'
import { openYesterday } from './open-rules'

const hiddenKey = (uid: string) => `wendlow:yesterday-habits:hidden:${uid}`

/** Asks about the habits that yesterday left open: they may have been kept and not ticked. */
export function YesterdayHabits({ uid, date: today, habits, habitWritten }: TodayFacts) {
  const look = useNotebook()
  const action = useAction()
  const { hidden, hide } = useHidden(uid, today)
  const open = openYesterday(habits, today)
  if (hidden || open.length === 0) return null

  const set = (habitId: string, status: DayStatus) => {
    const date = addDays(today, -1)
    return action.run(habitId, () => setPastStatus({ uid, habitId, date, status, today }), {
      failed: "That didn't save. Check your connection and try again.",
      feel: status === 'done' ? 'success' : 'none',
      after: () => habitWritten(habitId, date, status),
    })
  }
  return (
    <Card>
      <CardTop title="Yesterday?" text="If you kept one and didn't tick it, you can still say so.">
        <LinkText label="Not now" spoken="Not now, hide this until tomorrow" tone="quiet" onPress={hide} />
      </CardTop>
      <HabitRows habits={open}>
        {({ id, name }) =>
          action.busy === id ? (
            <ActivityIndicator size="small" color={look.inkSoft} />
          ) : (
            <View style={styles.buttons}>
              <InkAction label="Kept" spoken={`Kept ${name} yesterday`} onPress={() => set(id, 'done')} />
              <InkAction
                quiet
                label="Skipped"
                spoken={`Skipped ${name} yesterday`}
                onPress={() => set(id, 'skipped')}
              />
            </View>
          )
        }
      </HabitRows>
      <ErrorLine text={action.error} />
    </Card>
  )
}

/** "Not now" holds for the day on which it was said, also after a new start. */
function useHidden(uid: string, today: string) {
  /** The day it was said on; undefined until the phone has looked. */
  const [day, setDay] = useState<string | null>()
  useEffect(() => {
    let here = true
    const show = (stored: string | null) => here && setDay(stored)
    store.get(hiddenKey(uid)).then(show, () => show(null))
    return () => {
      here = false
    }
  }, [uid])
  const hide = () => {
    setDay(today)
    store.set(hiddenKey(uid), today).catch(() => {})
  }
  return { hidden: day === undefined || day === today, hide }
}

const styles = StyleSheet.create({ buttons: { flexDirection: 'row', gap: 8 } })
