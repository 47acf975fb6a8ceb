import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { habitCounts, habitRow } from '@/features/habit-rows/habit-today'
import { isUnpleasant } from '@/features/moods/prompt-rules'
import { progressByPlan } from '@/features/plan-rows/progress-rules'
import { Icon } from '@/ui/icon'
import { Skeleton } from '@/ui/motion/press'
import { Card, CardHead } from '@/ui/notebook/card'
import { Pressable } from '@/ui/pressable'
import { opening } from '@/ui/screen/open-path'
import { LoadError } from '@/ui/states'
import { HabitLine, type HabitPlan } from './habit-line'
import { useHabitTicks } from './use-habit-ticks'
import type { TodayView } from './use-today-view'

const SHOWN = 5

/** Today's habits, to tick. */
export function HabitsCard({ today }: { today: TodayView }) {
  const { uid, date } = today
  const loaded = today.data.habits
  const { shown, errorOf, toggle } = useHabitTicks(uid, date, loaded)
  const [expanded, setExpanded] = useState(false)
  const { habits = [], plans = [], planLinkReady = false, ruleTicks = null } = shown ?? {}

  // Not where the whole screen says that it is what the phone kept, and that was no habit.
  const failed = loaded.failed && !(today.data.savedAt && loaded.data)

  const rows = habits.map((habit) => habitRow(habit, date))
  const { done, owed } = habitCounts(rows)
  const progress = progressByPlan(plans, habits, date)
  const planOf = (planId: string | null): HabitPlan | null => {
    const plan = planLinkReady && plans.find(({ id }) => id === planId)
    return plan ? { id: plan.id, title: plan.title, pct: progress.get(plan.id)?.pct ?? null } : null
  }
  return (
    <Card>
      <CardHead
        title="Today's habits"
        right={owed > 0 ? `${done} of ${owed}` : undefined}
        onPress={opening('/habits')}
      />
      {rows.length > 0 ? (
        <View style={styles.rows}>
          {(expanded ? rows : rows.slice(0, SHOWN)).map((row) => (
            <HabitLine
              key={row.habit.id}
              row={row}
              byRule={ruleTicks?.[row.habit.id] ?? null}
              plan={planOf(row.habit.planId)}
              error={errorOf(row.habit.id, date)}
              onToggle={() => toggle(row.habit.id)}
            />
          ))}
          {rows.length > SHOWN && (
            <MoreToggle more={rows.length - SHOWN} expanded={expanded} onPress={() => setExpanded(!expanded)} />
          )}
        </View>
      ) : failed ? (
        <LoadError compact title="Couldn't load your habits" onRetry={today.reload} />
      ) : loaded.loading && !loaded.data ? (
        <Skeleton height={38} />
      ) : (
        <FirstHabit unpleasant={isUnpleasant(today.family)} />
      )}
    </Card>
  )
}

type MoreProps = { more: number; expanded: boolean; onPress: () => void }

function MoreToggle({ more, expanded, onPress }: MoreProps) {
  const look = useNotebook()
  return (
    <Pressable role="button" aria-expanded={expanded} hitSlop={8} onPress={onPress} style={styles.more}>
      <Text style={face(look, 'semibold', 13, { lineHeight: 18, color: look.inkSoft })}>
        {expanded ? 'Show fewer' : `and ${more} more`}
      </Text>
      <Icon name={expanded ? 'chevron-up' : 'chevron-down'} size={14} color={look.inkSoft} />
    </Pressable>
  )
}

function FirstHabit({ unpleasant }: { unpleasant: boolean }) {
  const look = useNotebook()
  return (
    <Pressable role="button" onPress={opening('/habits?new=1')} style={styles.first}>
      <View style={[styles.box, { borderColor: look.lineStrong }]}>
        <Icon name="add" size={20} color={look.ink} />
      </View>
      <View style={styles.words}>
        <Text style={face(look, 'semibold', 15, { lineHeight: 20 })}>Add a daily habit</Text>
        <Text style={face(look, 'regular', 13.5, { lineHeight: 19, color: look.inkSoft })}>
          {unpleasant ? 'Do what you can today.' : 'Build a streak alongside your journal.'}
        </Text>
      </View>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  rows: { marginVertical: -4 },
  more: { flexDirection: 'row', alignItems: 'center', alignSelf: 'flex-start', gap: 4, paddingVertical: 10 },
  first: { flexDirection: 'row', alignItems: 'center', gap: 12, borderRadius: 12 },
  box: { width: 38, height: 38, borderRadius: 12, borderWidth: 1, alignItems: 'center', justifyContent: 'center' },
  words: { flex: 1 },
})
