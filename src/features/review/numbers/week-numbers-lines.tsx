import { View } from 'react-native'
import { useLoad } from '@/core/data/use-load'
import { useToday } from '@/core/day/use-today'
import { Soft } from '@/ui/screen-kit'
import { isWriting } from './week-facts'
import { loadWeekNumbers, WEEK_FOLLOWS } from './week-numbers'

/** A week's numbers below a sentence that has told of its pages already. */
export function WeekNumbersLines({ uid, week }: { uid: string; week: string }) {
  const today = useToday()
  const key = uid ? `week-lines:${uid}:${week}:${today}` : null
  const { data } = useLoad(key, () => loadWeekNumbers(uid, week, today), WEEK_FOLLOWS, `week-lines:${week}`)
  const lines = data && !data.soft ? data.lines.filter((line) => !isWriting(line)) : []
  if (lines.length === 0) return null
  return (
    <View style={{ gap: 6 }}>
      {lines.map((line) => (
        <Soft key={line} text={line} />
      ))}
    </View>
  )
}
