import { type ReactNode, useState } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useFontScale } from '@/platform/text-size'
import { tap } from '@/ui/haptics'
import { Icon, type IconName } from '@/ui/icon'
import { Card } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { joinWords, sourceWord } from '../frame/words'
import { grouped, weekdayShort } from '../health-rules'
import type { SeriesPoint } from '../series/types'

type TapCardProps = {
  /** The whole of the card in a few words: nothing else of its upper part is read out. */
  label: string
  onPress?: () => void
  /** Told piece by piece: a strip of days. */
  below?: ReactNode
  style?: StyleProp<ViewStyle>
  children: ReactNode
}

/** A card that opens what it is about, wherever it is pressed. */
export function TapCard({ label, onPress, below, style, children }: TapCardProps) {
  const [held, setHeld] = useState(false)
  if (!onPress) {
    return (
      <Card style={style}>
        {children}
        {below}
      </Card>
    )
  }
  const press = {
    onPressIn: () => setHeld(true),
    onPressOut: () => setHeld(false),
    onPress: () => {
      tap()
      onPress()
    },
  }
  return (
    <Card style={[styles.tapped, held && styles.pressed, style]}>
      <Pressable role="button" aria-label={label} {...press} style={[styles.upper, !below && styles.whole]}>
        {children}
      </Pressable>
      {below && (
        <Pressable accessible={false} tabIndex={-1} {...press} style={styles.lower}>
          {below}
        </Pressable>
      )}
    </Card>
  )
}

export function Head({ title, icon }: { title: string; icon: IconName }) {
  const look = useNotebook()
  return (
    <View style={styles.head}>
      <Text style={[kicker(look), styles.title]}>{title}</Text>
      <Icon name={icon} size={15} color={look.inkFaint} />
    </View>
  )
}

/** Where a number comes from, after whatever else there is to say of it. */
export function SourceLine({ source, extra }: { source: string | null; extra?: string | null }) {
  const look = useNotebook()
  const line = joinWords(extra, sourceWord(source))
  return line ? <Text style={face(look, 'regular', 12.5, { color: look.inkFaint, lineHeight: 17 })}>{line}</Text> : null
}

/** A line of a card. */
export function Line({ text, tone = 'soft' }: { text: string; tone?: 'soft' | 'green' }) {
  const look = useNotebook()
  const color = tone === 'green' ? look.green : look.inkSoft
  return <Text style={face(look, 'regular', 13.5, { color, lineHeight: 19, marginTop: 4 })}>{text}</Text>
}

/** The number of a card, which `CountUp` draws. */
export const bigFace = (look: ReturnType<typeof useNotebook>, size = 30) =>
  face(look, 'heavy', size, { letterSpacing: -0.8, lineHeight: Math.round(size * 1.2) })

const BAR = 30
const STUB = 4

type StripProps = {
  series: SeriesPoint[]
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
        const ink = isToday ? look.ink : look.inkFaint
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
                <Text numberOfLines={1} style={small}>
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
  pressed: { opacity: 0.82 },
  tapped: { padding: 0 },
  upper: { padding: 16, paddingBottom: 0, borderRadius: 18 },
  whole: { paddingBottom: 16, flexGrow: 1 },
  lower: { padding: 16, paddingTop: 0 },
  head: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: 8, marginBottom: 4 },
  title: { flexShrink: 1 },
  strip: { flexDirection: 'row', alignItems: 'flex-end', marginTop: 12 },
  day: { flex: 1, alignItems: 'center', justifyContent: 'flex-end' },
  bar: { width: '62%', borderRadius: 3 },
  dot: { width: 4, height: 4, borderRadius: 2 },
  weekday: { marginTop: 3 },
})
