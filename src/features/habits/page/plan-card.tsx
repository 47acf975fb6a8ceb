import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import type { Load } from '@/core/data/use-load'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { type Habit, linkHabitToPlan } from '@/features/habit-rows/habits-store'
import type { Growth } from '@/features/plan-rows/habits-and-plans'
import type { Plan } from '@/features/plan-rows/plans-store'
import { planProgress } from '@/features/plan-rows/progress-rules'
import { Icon } from '@/ui/icon'
import { rise } from '@/ui/motion-kit'
import { Card, Chip, ProgressBar } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { opening } from '@/ui/screen/open-path'
import { ErrorLine, LinkText, ScrollRow, useAction } from '@/ui/screen-kit'
import { planChoices, planState } from './history-rules'

type Props = {
  habitId: string
  /** Counted in weeks rather than days. */
  weekly: boolean
  growth: Load<Growth>
  today: string
}

/** The plan that the habit belongs to, and the others it could. */
export function PlanCard({ habitId, weekly, growth: { data, change }, today }: Props) {
  const look = useNotebook()
  const action = useAction()
  const [choosing, setChoosing] = useState(false)
  const habit = data?.habits.find(({ id }) => id === habitId)
  if (!data?.planLinkReady || !habit) return null
  const plan = data.plans.find(({ id }) => id === habit.planId) ?? null
  const choices = planChoices(data.plans, habit.planId)
  if (!plan && choices.length === 0) return null

  const linkTo = (planId: string | null) =>
    change((now) => ({ ...now, habits: now.habits.map((one) => (one.id === habitId ? { ...one, planId } : one)) }))

  const choose = async (planId: string | null) => {
    if (planId === habit.planId) {
      setChoosing(false)
      return
    }
    if (action.busy) return
    const before = habit.planId
    linkTo(planId)
    const saved = await action.run('plan', () => linkHabitToPlan(habitId, planId), {
      failed: "Couldn't change the plan. Check your connection and try again.",
      close: () => setChoosing(false),
    })
    if (!saved) linkTo(before)
  }
  const toggle = () => {
    action.say(null)
    setChoosing(!choosing)
  }
  return (
    <Animated.View entering={rise()}>
      <Card>
        <View style={styles.head}>
          <Icon name="calendar-outline" size={14} color={look.inkFaint} />
          <Text role="heading" aria-level={2} style={[kicker(look), styles.words]}>
            {plan ? 'Part of a plan' : 'Not in a plan yet'}
          </Text>
          <LinkText label={choosing ? 'Done' : plan ? 'Change' : 'Add to a plan'} onPress={toggle} />
        </View>
        {plan ? (
          <PlanLines plan={plan} habit={habit} weekly={weekly} growth={data} today={today} />
        ) : (
          !choosing && (
            <Text style={face(look, 'regular', 15, { lineHeight: 21, marginTop: 10 })}>
              Put it in a plan and every tick fills that plan's progress.
            </Text>
          )
        )}
        {choosing && (
          <View style={styles.choices}>
            <ScrollRow label="Plan" chosen={choices.findIndex(({ id }) => id === habit.planId) + 1}>
              {[null, ...choices].map((choice) => (
                <Chip
                  key={choice?.id ?? 'none'}
                  oneLine
                  label={choice?.title ?? 'No plan'}
                  icon={choice ? 'calendar-outline' : undefined}
                  selected={(choice?.id ?? null) === (plan?.id ?? null)}
                  disabled={action.busy !== null}
                  onPress={() => choose(choice?.id ?? null)}
                  style={styles.choice}
                />
              ))}
            </ScrollRow>
          </View>
        )}
        <ErrorLine text={action.error} />
      </Card>
    </Animated.View>
  )
}

type LinesProps = { plan: Plan; habit: Habit; weekly: boolean; growth: Growth; today: string }

function PlanLines({ plan, habit, weekly, growth, today }: LinesProps) {
  const look = useNotebook()
  const { pct } = planProgress(plan, growth.habits, today)
  const { habitDone, habitOwed } = planProgress(plan, [habit], today)
  const goal = plan.visionTitle
  const openPlan = opening(`/plan/${plan.id}`)
  const small = face(look, 'regular', 13.5, { lineHeight: 19, color: look.inkSoft })
  return (
    <>
      <Pressable role={openPlan ? 'link' : undefined} disabled={!openPlan} onPress={openPlan} style={styles.plan}>
        <View style={styles.words}>
          <Text numberOfLines={1} style={face(look, 'semibold', 16, { lineHeight: 21 })}>
            {plan.title}
          </Text>
          <Text style={small}>{planState(plan, today)}</Text>
        </View>
        {pct !== null && <Text style={face(look, 'bold', 16, { lineHeight: 21 })}>{pct}%</Text>}
        {openPlan && <Icon name="chevron-forward" size={16} color={look.inkFaint} />}
      </Pressable>
      {pct !== null && <ProgressBar pct={pct} style={styles.bar} />}
      {habitOwed > 0 && (
        <Text style={small}>
          This habit: {habitDone} of {habitOwed} {weekly ? 'weeks' : 'days'} kept in this plan
        </Text>
      )}
      {goal && (
        <View style={styles.goal}>
          <Chip
            small
            icon="flag-outline"
            label={`Toward ${goal}`}
            onPress={opening(`/team/${plan.visionId}?title=${encodeURIComponent(goal)}`)}
          />
        </View>
      )}
    </>
  )
}

const styles = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  words: { flex: 1 },
  plan: { flexDirection: 'row', alignItems: 'center', gap: 8, marginTop: 12, borderRadius: 8 },
  bar: { marginTop: 10, marginBottom: 8 },
  goal: { flexDirection: 'row', marginTop: 10 },
  choices: { marginTop: 10 },
  choice: { maxWidth: 220 },
})
