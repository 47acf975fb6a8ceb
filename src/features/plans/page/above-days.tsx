import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { lastDayReached } from '@/features/plan-rows/rests-rules'
import { Card, CardHead } from '@/ui/notebook-kit'
import { SectionLabel, Soft } from '@/ui/screen-kit'
import { WeekSteps } from '../steps/week-steps'
import { CohortCard } from '../together/cohort-card'
import { ProgramLetters } from '../together/letters/program-letters'
import { PlanBuddy } from '../together/plan-buddy'
import { PlanCircle } from '../together/plan-circle'
import { DayTasks, type TaskActions } from './day-tasks'
import { PlanEnds } from './finishing'
import { GoalCard, useMyGoals } from './goal-card'
import { HeadCard } from './head-card'
import { weekLine } from './page-rules'
import type { PlanTask } from './page-store'
import { PlanCheckins } from './plan-checkins'
import { PlanHabits } from './plan-habits'
import { PlanLines } from './plan-lines'
import type { PlanPageState, ShownPage } from './use-plan-page'

type Props = {
  state: PlanPageState
  /** Null until the plan is there. */
  shown: ShownPage | null
  /** Which of the plan's days it is today, with its tasks. */
  day: number | null
  tasks: PlanTask[]
  dates: string[]
  actions: TaskActions
}

/** All that stands above the list of a plan's days. What loads its own data begins with the page, still unseen. */
export function AboveDays({ state, shown, day, tasks, dates, actions }: Props) {
  const look = useNotebook()
  const goals = useMyGoals(state.uid)
  const { planId, today, isMember, role, status, canEdit, isOwner, taskErrorOf, progress } = state
  const plan = shown?.page.plan
  const isActive = status === 'active'
  const running = isActive || status === 'not_started'
  return (
    <>
      {shown && <HeadCard state={shown} />}
      {!!plan?.description && (
        <Text selectable style={face(look, 'regular', 15, { ...styles.description, lineHeight: 22 })}>
          {plan.description}
        </Text>
      )}
      {(!shown || (isMember && role !== 'buddy')) && (
        <Begun shown={shown !== null}>
          <WeekSteps
            target={{ parent: { kind: 'plan', id: planId }, title: plan?.title ?? '' }}
            isOver={status === 'completed'}
          />
        </Begun>
      )}
      {shown && canEdit && shown.page.goalsReady && <GoalCard state={shown} goals={goals} />}
      {plan && isMember && (
        <ProgramLetters
          planId={planId}
          templateId={plan.templateId}
          planTitle={plan.title}
          day={running ? lastDayReached(plan, today) : plan.durationDays}
        />
      )}
      {shown?.page.extrasReady && <PlanLines state={shown} />}
      {(!shown || isMember) && (
        <Begun shown={shown !== null}>
          {/* Whoever may not ask for buddies gets none. */}
          <PlanBuddy
            planId={planId}
            canEdit={!shown || canEdit}
            isOver={status === 'completed'}
            memberIds={shown?.page.members.map(({ id }) => id) ?? []}
          />
          <PlanCircle planId={planId} canEdit={canEdit} isOwner={isOwner} running={running} />
        </Begun>
      )}
      {plan && isMember && (
        <CohortCard planId={planId} templateId={plan.templateId} startDate={plan.startDate} running={running} />
      )}
      {shown && <PlanEnds state={shown} />}
      {isActive && day !== null && plan && (
        <Card style={{ borderColor: look.amber }}>
          <CardHead title="Today's focus" right={`Day ${day} of ${plan.durationDays}`} />
          <View style={styles.tasks}>
            <DayTasks
              planId={planId}
              place="today"
              day={day}
              tasks={tasks}
              canEdit={canEdit}
              canTick={isMember}
              errorOf={taskErrorOf}
              actions={actions}
            />
          </View>
        </Card>
      )}
      {(!shown || isMember) && (
        <Begun shown={shown !== null}>
          <PlanCheckins
            planId={planId}
            members={shown?.page.members ?? []}
            canCheckIn={isActive}
            weekLine={isActive && shown && progress ? weekLine(shown.page.tasks, dates, progress, today) : null}
          />
        </Begun>
      )}
      {shown && <PlanHabits state={shown} />}
      {shown && <SectionLabel text="All days" />}
      {shown && dates.length === 0 && <Soft text="No days configured." />}
    </>
  )
}

const Begun = ({ shown, children }: { shown: boolean; children: ReactNode }) => (
  <View style={!shown && styles.unseen}>{children}</View>
)

const styles = StyleSheet.create({
  description: { marginBottom: 14 },
  tasks: { marginTop: -7 },
  unseen: { display: 'none' },
})
