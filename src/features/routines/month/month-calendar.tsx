import { StyleSheet, View } from 'react-native'
import { shortDay } from '@/core/days'
import { Card } from '@/ui/notebook-kit'
import { MonthGrid, WeekDot } from '@/ui/screen-kit'
import type { MonthDay } from './month-rules'

type Props = { month: string; today: string; days: MonthDay[]; onOpen: (day: string) => void }

/** The month with a dot for each routine that was run. */
export function MonthCalendar({ month, today, days, onOpen }: Props) {
  const runsOf = new Map(days.map(({ date, runs }) => [date, runs]))
  const say = (day: string) => {
    const count = runsOf.get(day)?.length ?? 0
    return `${shortDay(day)}${count > 0 ? `, ${count === 1 ? '1 routine' : `${count} routines`}` : ''}`
  }
  const dots = (day: string) => (
    <View style={styles.dots}>
      {runsOf.get(day)?.map(({ id, finished }) => (
        <WeekDot key={id} mark={{ date: day, isToday: false, mark: finished ? 'done' : 'some' }} />
      ))}
    </View>
  )
  return (
    <Card>
      <MonthGrid month={month} today={today} last={today} onPick={onOpen} under={dots} say={say} />
    </Card>
  )
}

const styles = StyleSheet.create({
  dots: { maxWidth: 40, flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center', gap: 3, paddingBottom: 4 },
})
