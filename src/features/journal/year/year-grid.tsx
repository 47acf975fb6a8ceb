import { memo } from 'react'
import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { usePageFrame } from '@/platform/page-frame'
import { tap } from '@/ui/haptics'
import { Pressable } from '@/ui/pressable'
import { dayName } from '../photos/photo-rules'
import { cellColor, dateOf, type Lens, lengthOfMonth, type YearDays } from './year-rules'

const GAP = 3
const DAYS = Array.from({ length: 31 }, (_, at) => at + 1)
/** The screen's and the card's sides, the days' column, and the room between the columns. */
const BESIDE = 121
const SMALLEST = 15

type Props = { year: number; days: YearDays; lens: Lens; onOpen: (date: string) => void }

/** A square a day, in a column a month. */
export function YearGrid({ year, days, lens, onOpen }: Props) {
  const look = useNotebook()
  const size = Math.max(SMALLEST, Math.floor((usePageFrame().width - BESIDE) / 12))
  const colorsOf = (month: number) =>
    DAYS.slice(0, lengthOfMonth(year, month)).map((date) => {
      const day = days.get(dateOf(year, month, date))
      return day ? cellColor(lens, day, look) : ''
    })
  const label = face(look, 'medium', 10, { lineHeight: size, height: size, textAlign: 'center', color: look.inkSoft })
  return (
    <View style={styles.grid}>
      <View aria-hidden style={styles.dates}>
        <Text style={label}> </Text>
        {DAYS.map((date) => (
          <Text key={date} allowFontScaling={false} style={label}>
            {date === 1 || date % 5 === 0 ? date : ' '}
          </Text>
        ))}
      </View>
      {[...'JFMAMJJASOND'].map((initial, month) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the months never move
        <View key={month} style={styles.month}>
          <Text aria-hidden allowFontScaling={false} style={label}>
            {initial}
          </Text>
          <Month year={year} month={month} colors={colorsOf(month).join()} size={size} onOpen={onOpen} />
        </View>
      ))}
    </View>
  )
}

type MonthProps = Pick<Props, 'year' | 'onOpen'> & {
  month: number
  /** One a day, between commas: a text stays the same while its words do. Without a page there is none. */
  colors: string
  size: number
}

// Hundreds of squares are drawn again only when their month's colours have changed.
const Month = memo(function Month({ year, month, colors, size, onOpen }: MonthProps) {
  const { raised } = useNotebook()
  return colors.split(',').map((color, at) => {
    const date = dateOf(year, month, at + 1)
    return (
      <Pressable
        key={date}
        role="button"
        aria-label={color ? dayName(date) : `${dayName(date)}, no page`}
        onPress={() => {
          tap()
          onOpen(date)
        }}
        style={{ width: size, height: size, borderRadius: 4, backgroundColor: color || raised }}
      />
    )
  })
})

const styles = StyleSheet.create({
  grid: { flexDirection: 'row', gap: GAP },
  dates: { width: 20, gap: GAP },
  month: { gap: GAP },
})
