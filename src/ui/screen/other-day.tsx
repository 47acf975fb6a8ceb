import type { StyleProp, TextStyle } from 'react-native'
import { lastDone } from '@/core/date-words'
import { useToday } from '@/core/day/use-today'
import { Soft } from './words'

/** Says for which day a form is, once that is over: one that was begun before midnight goes on with its own. */
export function OtherDay({ day, style }: { day: string; style?: StyleProp<TextStyle> }) {
  const today = useToday()
  return day === today ? null : <Soft text={`For ${lastDone(day, today)}.`} style={style} />
}
