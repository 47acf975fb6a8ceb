import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useFontScale } from '@/platform/text-size'
import { grouped, weekdayShort } from '../health-rules'
import type { SeriesPoint } from '../series/types'

const BAR = 30
const STUB = 4

type StripProps = {
  series: Pick<SeriesPoint, 'date' | 'value'>[]
  today: string
  /** A value in words, for screen readers. */
  format?: (value: number) => string
  /** A value in the little room above its bar. */
  short: (value: number) => string
}

/** The last seven days. */
export function Strip({ series, today, format = grouped, short }: StripProps) {
  const look = useNotebook()
  const fontScale = useFontScale()
  const days = series.slice(-7)
  const top = Math.max(1, ...days.map(({ value }) => value ?? 0))
  return (
    <View style={[styles.strip, { height: BAR + STUB + 34 * fontScale }]}>
      {days.map(({ date, value }) => {
        const isToday = date === today
        const ink = isToday ? look.ink : look.inkSoft
        const small = face(look, isToday ? 'semibold' : 'regular', 10.5, { color: ink, lineHeight: 15 })
        return (
          <View
            key={date}
            accessible
            role="img"
            aria-label={`${weekdayShort(date)}: ${value === null ? 'no number' : format(value)}`}
            style={styles.day}
          >
            {value === null ? (
              <View style={[styles.dot, { backgroundColor: look.lineStrong }]} />
            ) : (
              <>
                <Text aria-hidden numberOfLines={1} style={small}>
                  {short(value)}
                </Text>
                <View
                  style={[
                    styles.bar,
                    {
                      height: STUB + ((BAR - STUB) * value) / top,
                      backgroundColor: ink,
                      opacity: isToday ? 1 : 0.55,
                    },
                  ]}
                />
              </>
            )}
            <Text style={[small, styles.weekday]}>{weekdayShort(date).charAt(0)}</Text>
          </View>
        )
      })}
    </View>
  )
}

const styles = StyleSheet.create({
  strip: { flexDirection: 'row', alignItems: 'flex-end', marginTop: 12 },
  day: { flex: 1, alignItems: 'center', justifyContent: 'flex-end' },
  bar: { width: '62%', borderRadius: 3 },
  dot: { width: 4, height: 4, borderRadius: 2 },
  weekday: { marginTop: 3 },
})
