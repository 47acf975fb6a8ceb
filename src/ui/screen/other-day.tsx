import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { lastDone } from '@/core/date-words'
import { useToday } from '@/core/day/use-today'
import { LinkText, Soft } from './words'

type Props = {
  day: string
  /** For a form that would keep that day until its words are saved. */
  onToday?: () => void
  style?: StyleProp<ViewStyle>
}

/** Says for which day a form is, once that is over: one that was begun before midnight goes on with its own. */
export function OtherDay({ day, onToday, style }: Props) {
  const today = useToday()
  if (day === today) return null
  return (
    <View style={[styles.line, style]}>
      <Soft text={`For ${lastDone(day, today)}.`} />
      {onToday && <LinkText label="Make it today's" onPress={onToday} />}
    </View>
  )
}

const styles = StyleSheet.create({
  line: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 10 },
})
