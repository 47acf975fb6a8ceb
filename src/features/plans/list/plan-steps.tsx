import { StyleSheet, View } from 'react-native'
import { withValue } from '@/core/data/answer'
import { useLoad } from '@/core/data/use-load'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { tickPlanTask } from '@/features/plan-rows/plan-writes'
import type { TodayTask } from '@/features/week-steps/today-rules'
import { loadPlanDays, type PlanDay } from '@/features/week-steps/today-tasks'
import { success, tap } from '@/ui/haptics'
import { Card, CardHead, TickBox } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { opening } from '@/ui/screen/open-path'
import { LinkText, RowError, useLastPress } from '@/ui/screen-kit'

type Props = {
  uid: string
  date: string
  /** On the page of all plans its head leads nowhere. */
  amongPlans?: boolean
}

/** Today's tasks of every plan that runs. */
export function PlanSteps({ uid, date, amongPlans = false }: Props) {
  const { days, tick, errorOf } = usePlanDays(uid, date)
  if (days.length === 0) return null
  const tasks = days.flatMap((day) => day.tasks)
  const done = tasks.filter((task) => task.done).length
  return (
    <Card style={styles.card}>
      <CardHead
        title="Plan steps today"
        right={`${done} of ${tasks.length}`}
        onPress={amongPlans ? undefined : opening('/plans')}
      />
      <View style={styles.plans}>
        {days.map((day) => (
          <PlanOfToday key={day.id} plan={day} onTick={tick} errorOf={errorOf} />
        ))}
      </View>
    </Card>
  )
}

/** The tasks of a day. A tick lies over what was loaded, also one from a plan's page, so that no load takes it back. */
function usePlanDays(uid: string, date: string) {
  const { data, change, readBefore } = useLoad(
    uid ? `plan-days:${uid}:${date}` : null,
    () => loadPlanDays(uid, date),
    ['plans', 'plan_members', 'plan_tasks'],
    `plan-days:${date}`,
  )
  const { press, shown, errorOf } = useLastPress<boolean>('plan tasks', {
    failed: "That tick didn't save. Check your connection and try again.",
    stored: (id, isDone) =>
      change((now) => withValue(now, (value) => withTicks(value, (task) => (task.id === id ? isDone : task.done)))),
  })

  const tick = async ({ id, done }: TodayTask) => {
    tap()
    const stored = await press(id, done, !done, (next) => tickPlanTask(id, next, uid))
    if (stored && !done) success()
  }

  const loaded = data?.state === 'ready' ? data.value : []
  return { days: withTicks(loaded, (task) => shown(task.id, task.done, readBefore)), tick, errorOf }
}

const withTicks = (days: PlanDay[], isDone: (task: TodayTask) => boolean): PlanDay[] =>
  days.map((day) => ({ ...day, tasks: day.tasks.map((task) => ({ ...task, done: isDone(task) })) }))

type PlanProps = { plan: PlanDay; onTick: (task: TodayTask) => void; errorOf: (id: string) => string | null }

function PlanOfToday({ plan, onTick, errorOf }: PlanProps) {
  const { id, title, day, durationDays, tasks, openEarlier } = plan
  const look = useNotebook()
  const open = opening(`/plan/${id}`)
  return (
    <View>
      <Pressable role={open ? 'link' : undefined} disabled={!open} onPress={open} style={styles.head}>
        <Text numberOfLines={2} style={face(look, 'semibold', 15, { ...styles.fills, lineHeight: 20 })}>
          {title}
        </Text>
        <Text style={face(look, 'regular', 13, { color: look.inkSoft, lineHeight: 18 })}>
          Day {day} of {durationDays}
        </Text>
      </Pressable>
      {tasks.map((task) => (
        <View key={task.id}>
          <View style={styles.task}>
            <Text
              numberOfLines={3}
              style={face(look, 'regular', 15, {
                ...styles.fills,
                lineHeight: 21,
                color: task.done ? look.inkFaint : look.ink,
                textDecorationLine: task.done ? 'line-through' : 'none',
              })}
            >
              {task.text}
            </Text>
            <TickBox label={task.text} state={task.done ? 'done' : 'todo'} onPress={() => onTick(task)} />
          </View>
          <RowError text={errorOf(task.id)} />
        </View>
      ))}
      {openEarlier &&
        (open ? (
          <LinkText tone="quiet" label={EARLIER} onPress={open} style={styles.earlier} />
        ) : (
          <Text style={face(look, 'regular', 13, { color: look.inkSoft, lineHeight: 18 })}>{EARLIER}</Text>
        ))}
    </View>
  )
}

const EARLIER = 'Some earlier steps are still open'

const styles = StyleSheet.create({
  card: { gap: 8 },
  plans: { gap: 8, marginTop: -12 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 10, paddingVertical: 12, borderRadius: 8 },
  fills: { flex: 1 },
  task: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 40, paddingVertical: 3 },
  earlier: { marginTop: 2, marginBottom: 4 },
})
