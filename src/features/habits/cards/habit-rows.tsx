import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import type { HabitFacts } from '@/core/places'
import { useFontScale } from '@/platform/text-size'
import { StillRows } from '@/ui/still-rows'
import { habitEmoji } from '../looks'

type TopProps = { title: string; text: string; children?: ReactNode }

/** What a card asks, with a way out beside it. */
export function CardTop({ title, text, children }: TopProps) {
  const look = useNotebook()
  return (
    <>
      <View style={styles.head}>
        <Text role="heading" aria-level={2} style={[kicker(look), styles.name]}>
          {title}
        </Text>
        {children}
      </View>
      <Text style={face(look, 'regular', 14.5, { ...styles.text, color: look.inkSoft })}>{text}</Text>
    </>
  )
}

type Props = {
  habits: HabitFacts[]
  withIcon?: boolean
  isDone?: (habit: HabitFacts) => boolean
  /** What stands at the end of a habit's row. */
  children: (habit: HabitFacts) => ReactNode
}

/** With less room for its name, what stands at its end goes below it. */
const NARROWEST = 90

export function HabitRows({ habits, withIcon = false, isDone, children }: Props) {
  const look = useNotebook()
  const fontScale = useFontScale()
  return (
    <StillRows>
      {habits.map((habit, place) => {
        const crossed = isDone?.(habit) && ({ color: look.inkFaint, textDecorationLine: 'line-through' } as const)
        return (
          <View key={habit.id} style={[styles.row, place > 0 && { borderTopWidth: 1, borderTopColor: look.line }]}>
            {withIcon && (
              <Text aria-hidden allowFontScaling={false} style={styles.emoji}>
                {habitEmoji(habit.icon)}
              </Text>
            )}
            <Text
              numberOfLines={2}
              style={face(look, 'semibold', 15, {
                ...styles.name,
                minWidth: NARROWEST * fontScale,
                lineHeight: 20,
                ...crossed,
              })}
            >
              {habit.name}
            </Text>
            {children(habit)}
          </View>
        )
      })}
    </StillRows>
  )
}

const styles = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  text: { lineHeight: 20, marginTop: 2 },
  row: {
    minHeight: 44,
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    alignContent: 'center',
    columnGap: 12,
    rowGap: 8,
    paddingVertical: 4,
  },
  emoji: { fontSize: 18, lineHeight: 24 },
  name: { flex: 1 },
})
