import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { mondayOf } from '@/core/days'
import { useUserId } from '@/core/session/session'
import { inParent, sortSteps } from '@/features/week-steps/step-rules'
import { weekStepsAvailable } from '@/features/week-steps/steps-store'
import { isPastWeek, weekName, weekSpan } from '@/features/week-steps/week-words'
import { KeptWords } from '@/ui/kept-words'
import { Card, CardHead, QuietButton } from '@/ui/notebook-kit'
import { ErrorLine, Soft } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { PlanWeekSheet } from './plan-week-sheet'
import { draftKey, type Target, typedWords, type WeekDraft } from './save-lines'
import { StepRow, StepsDone } from './step-row'
import { useStepReminder } from './use-step-reminder'
import { useTodayUnless } from './use-today-unless'
import { useStepTicks, useWeekSteps } from './use-week-steps'

type Props = {
  target: Target
  /** The Monday of another week than this. */
  weekStart?: string
  canPlan?: boolean
  saveLabel?: string
  /** The plan or goal is finished: once the sheet in which somebody still writes is closed, only what they didn't save stands here. */
  isOver?: boolean
}

/** What somebody does this week toward one plan or team goal. */
export function WeekSteps({ target, weekStart, canPlan = true, saveLabel, isOver = false }: Props) {
  const uid = useUserId()
  const [planning, setPlanning] = useState(false)
  const today = useTodayUnless(planning)
  const monday = weekStart ?? mondayOf(today)
  const { steps, change, readBefore, failed, reload } = useWeekSteps(uid, monday, target.parent)
  const ticks = useStepTicks(today, change, readBefore)
  const { remind, sheet } = useStepReminder()

  if (isOver && !planning) {
    const draft = draftKey(uid, monday, target.parent)
    return <KeptWords title="Your steps" draft={draft} field={(left) => typedWords(left as WeekDraft)} />
  }
  const name = weekName(monday, today) ?? 'That week'
  const head = <CardHead title={name} right={weekSpan(monday)} />
  if (!steps) {
    // Until steps were read once, nobody knows whether the server has them.
    return failed && weekStepsAvailable() ? (
      <Card>
        {head}
        <LoadError compact onRetry={reload} />
      </Card>
    ) : null
  }
  const isPast = isPastWeek(monday, today)
  const shown = sortSteps(steps.filter((step) => !step.letGoOn && inParent(step, target.parent)).map(ticks.shown))
  const lower = name.toLowerCase()
  const none = isPast ? 'No steps that week.' : `What would move this forward ${lower}? Up to three small steps.`
  return (
    <>
      <Card style={styles.card}>
        {head}
        {shown.length === 0 && <Soft text={none} />}
        {shown.length > 0 && (
          <View style={styles.steps}>
            {shown.map((step) => (
              <StepRow
                key={step.id}
                step={step}
                today={today}
                ticks={ticks}
                onRemind={
                  remind && !isPast ? () => remind({ id: step.id, text: step.body, day: step.plannedDay }) : undefined
                }
              />
            ))}
          </View>
        )}
        <StepsDone steps={shown} text={`${name}'s steps are done. That counts.`} />
        <ErrorLine text={ticks.offer.error} />
        {canPlan && !isPast && (
          <QuietButton
            label={`${shown.length === 0 ? 'Plan' : 'Change'} ${lower}`}
            onPress={() => {
              ticks.offer.clear()
              setPlanning(true)
            }}
            style={styles.plan}
          />
        )}
      </Card>
      {sheet}
      {canPlan && (
        <PlanWeekSheet
          visible={planning}
          onClose={() => setPlanning(false)}
          weekStart={monday}
          target={target}
          saveLabel={saveLabel}
          onSaved={change}
        />
      )}
    </>
  )
}

const styles = StyleSheet.create({
  card: { gap: 8 },
  steps: { gap: 8, marginTop: -6 },
  plan: { alignSelf: 'flex-start', marginTop: 4 },
})
