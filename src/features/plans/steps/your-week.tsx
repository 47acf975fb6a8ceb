import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { withValue } from '@/core/data/answer'
import { useLoad } from '@/core/data/use-load'
import { mondayOf } from '@/core/days'
import { useUserId } from '@/core/session/session'
import { goalOf, placesLeft, sortSteps } from '@/features/week-steps/step-rules'
import { weekStepsAvailable } from '@/features/week-steps/steps-store'
import { weekSpan } from '@/features/week-steps/week-words'
import { Card, CardHead, PrintedButton, QuietButton } from '@/ui/notebook-kit'
import { ErrorLine, Soft } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { PlanWeekSheet } from './plan-week-sheet'
import { StepRow, StepsDone } from './step-row'
import { loadTowardWeek } from './toward-week'
import { useTodayUnless } from './use-today-unless'
import type { ShowSaved } from './use-week-plan'
import { useStepTicks } from './use-week-steps'

/** All steps of this week, whatever they are toward. */
export function YourWeek() {
  const uid = useUserId()
  const [planning, setPlanning] = useState(false)
  const today = useTodayUnless(planning)
  const monday = mondayOf(today)
  const { data, change, readBefore, failed, reload } = useLoad(
    uid && `your-week:${uid}:${today}`,
    () => loadTowardWeek(uid, today),
    ['week_steps', 'plans', 'plan_members'],
    'your-week',
  )
  const changeSteps: ShowSaved = (update) =>
    change((now) => withValue(now, (value) => ({ ...value, steps: update(value.steps) })))
  const ticks = useStepTicks(today, changeSteps, readBefore)

  const head = <CardHead title="This week" right={weekSpan(monday)} />
  if (data?.state !== 'ready') {
    return failed && !data && weekStepsAvailable() ? (
      <Card>
        {head}
        <LoadError compact onRetry={reload} />
      </Card>
    ) : null
  }
  const { toward } = data.value
  const running = toward.filter((goal) => goal.running)
  const shown = sortSteps(
    data.value.steps.filter((step) => step.weekStart === monday && !step.letGoOn).map(ticks.shown),
  )
  if (shown.length === 0 && running.length === 0) return null
  const plan = () => {
    ticks.offer.clear()
    setPlanning(true)
  }
  return (
    <>
      <Card style={styles.card}>
        {head}
        {shown.length === 0 && (
          <>
            <Soft text="Nothing planned this week yet. A few small steps make the plan real." />
            <PrintedButton label="Plan this week" onPress={plan} style={styles.plan} />
          </>
        )}
        {shown.length > 0 && (
          <View style={styles.steps}>
            {shown.map((step) => {
              const goal = goalOf(step, toward)
              return <StepRow key={step.id} {...{ step, today, ticks }} toward={goal?.title} isOver={goal?.over} />
            })}
          </View>
        )}
        <StepsDone steps={shown} text="This week's steps are done. That counts." />
        <ErrorLine text={ticks.offer.error} />
        {shown.length > 0 && running.some(({ parent }) => placesLeft(shown, parent, monday) > 0) && (
          <QuietButton label="Plan another step" icon="add" onPress={plan} style={styles.plan} />
        )}
      </Card>
      <PlanWeekSheet visible={planning} onClose={() => setPlanning(false)} weekStart={monday} onSaved={changeSteps} />
    </>
  )
}

const styles = StyleSheet.create({
  card: { gap: 8 },
  steps: { gap: 8, marginTop: -6 },
  plan: { alignSelf: 'flex-start', marginTop: 4 },
})
