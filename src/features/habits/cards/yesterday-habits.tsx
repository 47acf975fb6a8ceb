import { useEffect, useState } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { shiftDay } from '@/core/days'
import { useNotebook } from '@/core/look/notebook'
import type { HabitFacts, TodayFacts } from '@/core/places'
import { store } from '@/platform/store'
import { toast } from '@/ui/motion-kit'
import { Card, DidIt, InkAction } from '@/ui/notebook-kit'
import { LinkText, RowError, useAction } from '@/ui/screen-kit'
import { StillRows } from '@/ui/still-rows'
import { setPastStatus } from '../rule-ticks'
import type { DayStatus } from '../ticks-store'
import { CardTop, HabitRows } from './habit-rows'
import { openYesterday } from './open-rules'

const hiddenKey = (uid: string) => `wendlow:yesterday-habits:hidden:${uid}`

/** Asks about the habits that yesterday left open: they may have been kept and not ticked. */
export function YesterdayHabits(facts: TodayFacts) {
  const { uid, date: today, habits } = facts
  const { hidden, hide } = useHidden(uid, today)
  const open = openYesterday(habits, today)
  if (hidden) return null

  return (
    <StillRows>
      {open.length > 0 && (
        <Card>
          <CardTop title="Yesterday?" text="If you kept one and didn't tick it, you can still say so.">
            <LinkText label="Not now" spoken="Not now, hide this until tomorrow" tone="quiet" onPress={hide} />
          </CardTop>
          <HabitRows habits={open}>{(habit) => <Answers habit={habit} facts={facts} />}</HabitRows>
        </Card>
      )}
    </StillRows>
  )
}

function Answers({ habit, facts }: { habit: HabitFacts; facts: TodayFacts }) {
  // Each habit has its own: several are told one right after another.
  const action = useAction()
  const look = useNotebook()
  const saving = action.busy !== null
  const { id: habitId, name } = habit
  const { uid, date: today, habitWritten } = facts

  const set = (status: DayStatus) => {
    const date = shiftDay(today, -1)
    const write = async (to: DayStatus) => {
      const saved = await setPastStatus({ uid, habitId, date, status: to, today })
      if (saved.state === 'ready') habitWritten(habitId, date, to)
      return saved
    }
    return action.run(habitId, () => write(status), {
      failed: "That didn't save. Check your connection and try again.",
      feel: 'none',
      // The habit leaves the card, and the card may go with it.
      after: () =>
        toast.show({ text: `${status === 'done' ? 'Kept' : 'Skipped'} yesterday: ${name}`, undo: () => write(null) }),
    })
  }
  return (
    <View style={styles.answers}>
      <View>
        {/* They keep their room, so that no row moves. */}
        <View aria-hidden={saving} style={[styles.buttons, saving && styles.hidden]}>
          <DidIt state="todo" words="Kept" label={`Kept ${name} yesterday`} onPress={() => set('done')} />
          <InkAction quiet label="Skipped" spoken={`Skipped ${name} yesterday`} onPress={() => set('skipped')} />
        </View>
        {saving && <ActivityIndicator size="small" color={look.inkSoft} style={StyleSheet.absoluteFill} />}
      </View>
      <RowError text={action.error} />
    </View>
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

const styles = StyleSheet.create({
  answers: { maxWidth: '100%' },
  buttons: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  hidden: { opacity: 0, pointerEvents: 'none' },
})
