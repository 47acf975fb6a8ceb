import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import type { HabitToday } from '@/features/habit-rows/habit-today'
import type { Habit } from '@/features/habit-rows/habits-store'
import { habitEmoji } from '@/features/habits/looks'
import type { MadeTick } from '@/features/habits/rule-tick-rules'
import { EmojiTile } from '@/ui/emoji/emoji-tile'
import { DidIt } from '@/ui/notebook/did-it'
import { PlanTag } from '@/ui/notebook/plan-tag'
import { Pressable } from '@/ui/pressable'
import { opening } from '@/ui/screen/open-path'
import { RowError } from '@/ui/screen/row-error'
import { LinkText } from '@/ui/screen/words'

export type HabitPlan = { id: string; title: string; pct: number | null }

type Props = {
  row: HabitToday<Habit>
  byRule: MadeTick | null
  plan: HabitPlan | null
  /** Why its last tick wasn't saved. */
  error: string | null
  /** Ticks, or takes a tick back, and answers whether it was saved. */
  onToggle: () => unknown
}

/** One habit of today. */
export function HabitLine({ row, byRule, plan, error, onToggle }: Props) {
  const look = useNotebook()
  const { habit, done, skipped } = row
  const small = face(look, 'regular', 13, { lineHeight: 18, color: look.inkSoft })
  const parts = [statusOf(row), runOf(row)].filter(Boolean)
  return (
    <>
      <View style={styles.row}>
        <EmojiTile emoji={habitEmoji(habit.icon)} />
        <Opens onPress={opening(`/habit/${habit.id}`)}>
          <Text numberOfLines={1} style={face(look, 'semibold', 15, { lineHeight: 20 })}>
            {habit.name}
          </Text>
          {done && byRule && (
            <View style={styles.parts}>
              <Text style={small}>{byRule.ruleId ? 'Ticked by your rule' : 'Ticked by a rule you removed'}</Text>
              {byRule.ruleId && <LinkText label="Undo" onPress={onToggle} />}
            </View>
          )}
          {(parts.length > 0 || plan) && (
            <View style={styles.parts}>
              {parts.map((part) => (
                <Text key={part} style={small}>
                  {part}
                </Text>
              ))}
              {plan && (
                <PlanTag
                  text={plan.pct === null ? plan.title : `${plan.title} · ${plan.pct}%`}
                  onPress={opening(`/plan/${plan.id}`)}
                />
              )}
            </View>
          )}
        </Opens>
        <DidIt state={done ? 'done' : skipped ? 'skipped' : 'todo'} label={habit.name} onPress={onToggle} />
      </View>
      <RowError text={error} />
    </>
  )
}

/** A link only where there is a page to open. */
function Opens({ onPress, children }: { onPress?: () => void; children: ReactNode }) {
  if (!onPress) return <View style={styles.words}>{children}</View>
  return (
    <Pressable role="link" onPress={onPress} style={styles.words}>
      {children}
    </Pressable>
  )
}

function statusOf({ done, skipped, restDay, weeklyKept }: Props['row']): string {
  if (skipped) return 'Skipped today, streak safe'
  if (restDay && !done) return "Not on today's schedule"
  return weeklyKept ? 'Kept this week' : ''
}

function runOf({ run, schedule }: Props['row']): string {
  if (run === 0) return ''
  return schedule.kind === 'weekly' ? `🔥 ${run} ${run === 1 ? 'week' : 'weeks'}` : `🔥 ${run}`
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 46, paddingVertical: 4 },
  words: { flex: 1, borderRadius: 8 },
  parts: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 8, rowGap: 2 },
})
