import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useLoad } from '@/core/data/use-load'
import { mondayOf } from '@/core/days'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import type { MoodFamily } from '@/core/places'
import { isUnpleasant } from '@/features/moods/prompt-rules'
import { isHeavyWeek } from '@/features/week-steps/week-stats'
import { DoneLine } from '@/ui/motion-kit'
import { TickMark } from '@/ui/notebook/tick-mark'
import { Card, CardHead, InkAction, TickBox } from '@/ui/notebook-kit'
import { opening } from '@/ui/screen/open-path'
import { LinkText, RowError, Soft } from '@/ui/screen-kit'
import { PlanWeekSheet } from './plan-week-sheet'
import { TaskOffer } from './task-offer'
import { useStepReminder } from './use-step-reminder'
import { useTodaysStep } from './use-todays-step'

type Props = { uid: string; date: string; family: MoodFamily | null }

/** One small step a day toward a plan or a team goal. A new day begins anew. */
export function TodaysStep(props: Props) {
  const { uid, date } = props
  const [planning, setPlanning] = useState(false)
  const [weekStart, setWeekStart] = useState(() => mondayOf(date))
  const plan = () => {
    setWeekStart(mondayOf(date))
    setPlanning(true)
  }
  return (
    <>
      <StepOfDay key={`${uid} ${date}`} {...props} onPlan={plan} />
      {/* It stays open when its card goes: at midnight, or as soon as the first step is stored. */}
      <PlanWeekSheet visible={planning} onClose={() => setPlanning(false)} weekStart={weekStart} />
    </>
  )
}

function StepOfDay({ uid, date, family, onPlan }: Props & { onPlan: () => void }) {
  const look = useNotebook()
  const today = useTodaysStep(uid, date)
  const { remind, sheet } = useStepReminder()
  const [shownAnyway, setShownAnyway] = useState(false)
  const heavyWeek = useHeavyWeek(today?.obstaclePlan ? uid : '', date)
  if (!today) return null
  const { pick, title, ifThen, obstaclePlan, smaller } = today
  if (!pick) return today.asksForWeek ? <NewWeek onPlan={onPlan} /> : null
  if (!pick.done && isUnpleasant(family) && !shownAnyway) {
    return (
      <Card style={styles.card}>
        <CardHead title="Today's step" />
        <View style={styles.row}>
          <Soft text="Your step can wait today." style={styles.fills} />
          <LinkText label="Show" onPress={() => setShownAnyway(true)} />
        </View>
      </Card>
    )
  }
  const open = title ? opening(pick.planId ? `/plan/${pick.planId}` : `/team/${pick.visionId}`) : undefined
  const label = smaller && obstaclePlan ? obstaclePlan : pick.text
  const makeSmaller = obstaclePlan && (
    <LinkText
      tone="quiet"
      label={smaller ? 'The full step' : 'Make it smaller'}
      onPress={() => today.makeSmaller(!smaller)}
    />
  )
  return (
    <Card style={styles.card}>
      <CardHead title="Today's step" sub={title ? `toward ${title}` : undefined} onPress={open} />
      {smaller && <Text style={kicker(look)}>A smaller version today</Text>}
      <View style={styles.row}>
        <Text
          numberOfLines={4}
          style={face(look, 'semibold', 17, {
            ...styles.fills,
            lineHeight: 23,
            color: pick.done ? look.inkFaint : look.ink,
            textDecorationLine: pick.done ? 'line-through' : 'none',
          })}
        >
          {label}
        </Text>
        {today.isSettled ? (
          <TickMark state="done" />
        ) : (
          <TickBox label={label} state={pick.done ? 'done' : 'todo'} onPress={() => today.tick(pick)} />
        )}
      </View>
      {smaller && <Soft text={`In full: ${pick.text}`} />}
      {!smaller && !pick.done && ifThen && <Soft text={ifThen} />}
      <DoneLine
        shown={pick.done}
        text={pick.doneSmall ? 'Done, the smaller version. That counts.' : undefined}
        onLink={open}
      />
      {!pick.done && (
        <View style={styles.actions}>
          {heavyWeek && makeSmaller}
          <LinkText once tone="quiet" label="Not today" disabled={today.busy} onPress={() => today.notToday(pick)} />
          {today.more > 0 && (
            <LinkText tone="quiet" label="Pick another" disabled={today.busy} onPress={today.another} />
          )}
          {!heavyWeek && makeSmaller}
          {remind && pick.kind === 'week' && (
            <LinkText tone="quiet" label="Remind me" onPress={() => remind({ id: pick.id, text: pick.text })} />
          )}
        </View>
      )}
      <TaskOffer offers={today.offer} stepId={pick.id} />
      <RowError text={today.error} />
      {sheet}
    </Card>
  )
}

/** In a heavy week the smaller version is offered first. */
function useHeavyWeek(uid: string, date: string): boolean {
  const monday = mondayOf(date)
  return useLoad(uid ? `heavy-week:${uid}:${monday}` : null, () => isHeavyWeek(uid, monday)).data === true
}

/** Early in a week for which nothing is planned. */
const NewWeek = ({ onPlan }: { onPlan: () => void }) => (
  <Card style={styles.row}>
    <Soft text="A new week. Plan this week's steps?" style={styles.fills} />
    <InkAction label="Plan" spoken="Plan this week's steps" onPress={onPlan} />
  </Card>
)

const styles = StyleSheet.create({
  card: { gap: 8 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  fills: { flex: 1 },
  actions: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 10, rowGap: 26, marginTop: 6, marginBottom: 4 },
})
