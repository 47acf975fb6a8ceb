import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { monthGrid, shortDay, WEEKDAYS } from '@/core/days'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { select } from '@/ui/haptics'
import { Pressable } from '@/ui/pressable'

type Props = {
  /** "2026-05". */
  month: string
  today: string
  chosen?: string | null
  onPick?: (day: string) => void
  /** The first and the last day that can be picked. */
  first?: string
  last?: string
  /** What stands under a day's number: dots, a small picture. */
  under?: (day: string) => ReactNode
  /** What a screen reader says of a day, where there is more to say than its date. */
  say?: (day: string) => string
}

/** A month's days under their weekdays, from Sunday. */
export function MonthGrid({ month, today, chosen, onPick, first = '', last = '9999', under, say = shortDay }: Props) {
  const look = useNotebook()
  return (
    <View style={styles.grid}>
      <View aria-hidden style={styles.week}>
        {WEEKDAYS.map((name) => (
          <Text key={name} style={face(look, 'semibold', 11, { ...styles.weekday, color: look.inkSoft })}>
            {name.charAt(0)}
          </Text>
        ))}
      </View>
      {monthGrid(month).map((week) => (
        <View key={week.find(Boolean)} style={styles.week}>
          {week.map((day, place) =>
            day ? (
              <Day
                key={day}
                day={day}
                label={say(day)}
                isToday={day === today}
                on={day === chosen}
                off={day < first || day > last}
                high={under !== undefined}
                onPick={onPick}
              >
                {under?.(day)}
              </Day>
            ) : (
              // biome-ignore lint/suspicious/noArrayIndexKey: a gap is its place
              <View key={place} style={styles.cell} />
            ),
          )}
        </View>
      ))}
    </View>
  )
}

type DayProps = {
  day: string
  label: string
  isToday: boolean
  on: boolean
  off: boolean
  /** The numbers of a month stand in line, whether something stands under them or not. */
  high: boolean
  onPick?: (day: string) => void
  children?: ReactNode
}

function Day({ day, label, isToday, on, off, high, onPick, children }: DayProps) {
  const look = useNotebook()
  const ink = on ? look.page : isToday ? look.amberText : look.ink
  const content = (
    <>
      <Text style={face(look, on || isToday ? 'bold' : 'medium', 14, { ...styles.number, color: ink })}>
        {Number(day.slice(8))}
      </Text>
      {children}
    </>
  )
  const cell = [styles.cell, high && styles.high, on && { backgroundColor: look.ink }, off && styles.off]
  if (!onPick) {
    return (
      <View accessible role="img" aria-label={label} style={cell}>
        {content}
      </View>
    )
  }
  return (
    <Pressable
      role="button"
      aria-label={isToday ? `${label}, today` : label}
      aria-selected={on}
      aria-disabled={off}
      disabled={off}
      onPress={() => {
        select()
        onPick(day)
      }}
      style={({ pressed }) => [cell, pressed && styles.pressed]}
    >
      {content}
    </Pressable>
  )
}

const styles = StyleSheet.create({
  grid: { gap: 2, marginTop: 8 },
  week: { flexDirection: 'row' },
  weekday: { flex: 1, lineHeight: 18, textAlign: 'center' },
  cell: { flex: 1, minHeight: 44, alignItems: 'center', justifyContent: 'center', gap: 2, borderRadius: 12 },
  high: { justifyContent: 'flex-start', paddingTop: 7 },
  number: { lineHeight: 19, fontVariant: ['tabular-nums'] },
  off: { opacity: 0.35 },
  pressed: { opacity: 0.6 },
})
