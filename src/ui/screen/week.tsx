import { StyleSheet, View } from 'react-native'
import { WEEKDAYS } from '@/core/days'
import { face, type NotebookLook, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { select } from '@/ui/haptics'
import { Pressable } from '@/ui/pressable'
import { useWithinPress } from '@/ui/within-press'
import { toggleDay } from './weekdays'

type ChipsProps = {
  /** Weekday numbers from Sunday, 0; none stands for every day. */
  value: readonly number[]
  onChange: (days: number[]) => void
  everyLabel?: string
  /** What stands on the days, from Sunday, in place of their first letters. */
  labels?: readonly string[]
  disabled?: boolean
}

/** Chooses weekdays. */
export function DayChips({ value, onChange, everyLabel = 'Every day', labels, disabled = false }: ChipsProps) {
  const look = useNotebook()
  return (
    <View>
      <View style={[styles.chips, disabled && styles.off]}>
        {WEEKDAYS.map((name, day) => {
          const on = value.includes(day)
          return (
            <Pressable
              key={name}
              role="button"
              aria-label={name}
              aria-selected={on}
              aria-disabled={disabled}
              disabled={disabled}
              hitSlop={{ top: 4, bottom: 4, left: 3, right: 3 }}
              onPress={() => {
                select()
                onChange(toggleDay(value, day))
              }}
              style={({ pressed }) => [
                styles.chip,
                on
                  ? { backgroundColor: look.ink, borderColor: look.ink }
                  : { backgroundColor: look.sheet, borderColor: look.lineStrong },
                pressed && styles.pressed,
              ]}
            >
              <Text style={face(look, 'bold', 13, { color: on ? look.page : look.inkSoft })}>
                {labels?.[day] ?? name.charAt(0)}
              </Text>
            </Pressable>
          )
        })}
      </View>
      {value.length === 0 && (
        <Text style={face(look, 'regular', 12, { ...styles.every, color: look.inkSoft })}>{everyLabel}</Text>
      )}
    </View>
  )
}

export type WeekMark = { date: string; isToday: boolean; mark: 'done' | 'some' | 'skipped' | 'off' | 'none' | 'future' }

type MarksProps = {
  marks: readonly WeekMark[]
  labels?: boolean
  /** Of what is done: "#" and six digits. Ink unless said. */
  color?: string
}

/** A week's days as dots, from Sunday. */
export function WeekMarks({ marks, labels = false, color }: MarksProps) {
  const look = useNotebook()
  const isWithin = useWithinPress()
  const done = WEEKDAYS.filter((_, day) => marks[day]?.mark === 'done')
  return (
    <View
      accessible={!isWithin}
      role="img"
      aria-label={done.length > 0 ? `Done on ${done.join(', ')}` : 'No day done'}
      style={[styles.week, { gap: labels ? 10 : 6 }]}
    >
      {marks.map((mark, day) => (
        <View key={mark.date} style={styles.day}>
          <WeekDot mark={mark} color={color} />
          {labels && (
            <Text
              style={face(look, mark.isToday ? 'bold' : 'medium', 9.5, {
                lineHeight: 12,
                color: mark.isToday ? look.ink : look.inkSoft,
              })}
            >
              {WEEKDAYS[day]?.charAt(0)}
            </Text>
          )}
        </View>
      ))}
    </View>
  )
}

/** One day of it. */
export function WeekDot({ mark, color }: { mark: WeekMark; color?: string }) {
  const look = useNotebook()
  return (
    <View style={[styles.dot, dotLook(look, mark, color ?? look.ink)]}>
      {mark.mark === 'some' && <View style={[styles.part, { backgroundColor: look.ink }]} />}
    </View>
  )
}

function dotLook(look: NotebookLook, { mark, isToday }: WeekMark, color: string) {
  if (mark === 'done') return { backgroundColor: color }
  if (mark === 'skipped') return { borderWidth: 1.5, backgroundColor: `${color}40`, borderColor: `${color}66` }
  if (mark === 'off') return { backgroundColor: look.line, transform: [{ scale: 0.7 }] }
  const open = mark === 'future' ? look.line : look.lineStrong
  return { borderWidth: 1.5, borderColor: mark === 'some' ? look.ink : isToday ? look.inkSoft : open }
}

const styles = StyleSheet.create({
  chips: { flexDirection: 'row', gap: 6 },
  chip: { flex: 1, height: 36, alignItems: 'center', justifyContent: 'center', borderWidth: 1, borderRadius: 12 },
  off: { opacity: 0.5 },
  pressed: { opacity: 0.7 },
  every: { marginTop: 6, lineHeight: 16 },
  week: { flexDirection: 'row' },
  day: { alignItems: 'center', gap: 3 },
  dot: { width: 10, height: 10, borderRadius: 5, overflow: 'hidden' },
  // Measured from the outer edge of the ring, which covers its rim.
  part: { position: 'absolute', left: -1.5, right: -1.5, bottom: -1.5, height: 4 },
})
