import { StyleSheet, View } from 'react-native'
import { WEEKDAYS, weekdayOf } from '@/core/days'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { tap } from '@/ui/haptics'
import { Card } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { Soft } from '@/ui/screen-kit'
import { useStill } from '@/ui/use-still'
import { dayLabel, type FoodWeekDay, weekValue, weekWords } from './day-rules'

type Props = {
  week: FoodWeekDay[]
  day: string
  today: string
  showsCalories: boolean
  /** Something below it is being saved. */
  isPressed: boolean
  onDay: (day: string) => void
}

/** The seven days up to the one that is shown; each leads to its own. */
export function WeekCard({ week, day, today, showsCalories, isPressed, onDay }: Props) {
  const lacks = ({ counted, total }: FoodWeekDay) => showsCalories && counted < total
  // The first entry of a week, or the first without a figure, makes no room for itself above what is being pressed.
  const { isUsed, isExplained } = useStill(
    { isUsed: week.some(({ total }) => total > 0), isExplained: week.some(lacks) },
    isPressed,
  )
  if (!isUsed) return null
  return (
    <Card style={styles.card}>
      <View style={styles.week}>
        {week.map((one) => (
          <Cell
            key={one.date}
            one={one}
            letter={WEEKDAYS[weekdayOf(one.date)]?.charAt(0) ?? ''}
            spoken={`${dayLabel(one.date, today)}: ${weekWords(one, showsCalories)}`}
            value={weekValue(one, showsCalories)}
            dotted={lacks(one)}
            isShown={one.date === day}
            onPress={() => onDay(one.date)}
          />
        ))}
      </View>
      {isExplained && (
        <Soft
          size={13}
          text="A dot under a day: some of what was eaten that day has no calorie figure."
          style={styles.line}
        />
      )}
    </Card>
  )
}

type CellProps = {
  one: FoodWeekDay
  letter: string
  spoken: string
  value: string
  /** Some of the day's food has no figure. */
  dotted: boolean
  isShown: boolean
  onPress: () => void
}

function Cell({ one, letter, spoken, value, dotted, isShown, onPress }: CellProps) {
  const look = useNotebook()
  return (
    <Pressable
      role="button"
      aria-label={spoken}
      aria-selected={isShown}
      onPress={() => {
        if (isShown) return
        tap()
        onPress()
      }}
      style={({ pressed }) => [
        styles.cell,
        isShown && { borderColor: look.ink },
        pressed && !isShown && { backgroundColor: look.raised },
      ]}
    >
      <Text
        style={face(look, isShown ? 'bold' : 'medium', 12, {
          lineHeight: 16,
          color: isShown ? look.ink : look.inkSoft,
        })}
      >
        {letter}
      </Text>
      <Text
        numberOfLines={1}
        adjustsFontSizeToFit
        minimumFontScale={0.6}
        style={face(look, 'semibold', 12.5, {
          lineHeight: 18,
          fontVariant: ['tabular-nums'],
          color: one.total === 0 ? look.inkFaint : look.ink,
        })}
      >
        {value}
      </Text>
      <View style={[styles.dot, dotted && { backgroundColor: look.amber }]} />
    </Pressable>
  )
}

const styles = StyleSheet.create({
  card: { paddingHorizontal: 8, paddingVertical: 10 },
  week: { flexDirection: 'row' },
  cell: {
    flex: 1,
    minHeight: 54,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 2,
    borderWidth: 1,
    borderColor: 'transparent',
    borderRadius: 12,
  },
  dot: { width: 4, height: 4, borderRadius: 2 },
  line: { marginTop: 8, marginHorizontal: 8 },
})
