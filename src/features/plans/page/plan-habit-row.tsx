import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import type { Habit } from '@/features/habit-rows/habits-store'
import { scheduleFrom, statusOn, streak, thisWeek, type WeekCell } from '@/features/habit-rows/streak-rules'
import { habitEmoji, habitHex } from '@/features/habits/looks'
import { EmojiTile } from '@/ui/emoji/emoji-tile'
import { DidIt } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { opening } from '@/ui/screen/open-path'
import { RowError, type WeekMark, WeekMarks } from '@/ui/screen-kit'

type Props = {
  habit: Habit
  today: string
  first: boolean
  /** Why its last tick wasn't saved. */
  error: string | null
  onTick: () => unknown
}

/** A habit of the plan with its week, its run and today's tick. */
export function PlanHabitRow({ habit, today, first, error, onTick }: Props) {
  const look = useNotebook()
  const hex = habitHex(useNotebook(), habit.color)
  const schedule = scheduleFrom(habit.frequency, habit.customDays)
  const status = statusOn(habit.logs, today)
  const run = streak(habit.logs, today, schedule)
  const open = opening(`/habit/${habit.id}`)
  return (
    <>
      <View style={[styles.row, !first && { borderTopWidth: 1, borderTopColor: look.line }]}>
        <Pressable
          role={open ? 'link' : undefined}
          disabled={!open}
          onPress={open}
          style={({ pressed }) => [styles.habit, pressed && styles.pressed]}
        >
          <EmojiTile
            emoji={habitEmoji(habit.icon)}
            size={40}
            style={[
              styles.disc,
              { backgroundColor: look.isNight ? 'transparent' : `${hex}22`, borderColor: `${hex}66` },
            ]}
          />
          <View style={styles.words}>
            <Text numberOfLines={1} style={face(look, 'semibold', 15, { lineHeight: 20 })}>
              {habit.name}
            </Text>
            <View style={styles.week}>
              <WeekMarks labels color={hex} marks={thisWeek(habit.logs, today, schedule).map(markOf)} />
              {run > 0 && (
                <Text style={face(look, 'semibold', 12.5, { lineHeight: 17, color: look.inkSoft })}>
                  🔥 {run}
                  {schedule.kind === 'weekly' && ' wk'}
                </Text>
              )}
            </View>
          </View>
        </Pressable>
        <DidIt
          state={status === 'done' || status === 'skipped' ? status : 'todo'}
          label={habit.name}
          ring={{ color: hex, size: 42 }}
          onPress={onTick}
        />
      </View>
      <RowError text={error} />
    </>
  )
}

function markOf({ date, isToday, status, due, future }: WeekCell): WeekMark {
  if (status === 'done' || status === 'skipped') return { date, isToday, mark: status }
  return { date, isToday, mark: !due ? 'off' : future ? 'future' : 'none' }
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, paddingVertical: 12 },
  habit: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: 12, borderRadius: 10 },
  pressed: { opacity: 0.6 },
  disc: { borderRadius: 20, borderWidth: 1 },
  words: { flex: 1, gap: 6 },
  week: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 12, rowGap: 4 },
})
