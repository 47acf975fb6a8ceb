import { dateNear } from '@/core/date-words'
import { createdDay } from '@/core/days'
import { t } from '@/core/look/texts'
import { asPlanType, PLAN_TYPE_LOOK } from '@/features/plan-rows/plan-looks'
import type { Plan } from '@/features/plan-rows/plans-store'
import type { PlanProgress } from '@/features/plan-rows/progress-rules'
import { planDayOn, restOn } from '@/features/plan-rows/rests-rules'
import { type PlanStatus, planStatus } from '@/features/plan-rows/status-rules'
import type { IconName } from '@/ui/icon'

/** What a plan's card says today. */
export type PlanLine = {
  id: string
  status: PlanStatus
  title: string
  type: Plan['type']
  /** "Fitness. Day 12 of 30" */
  line: string
  /** Null: nothing is owed, so there is no bar. */
  pct: number | null
  chips: { icon: IconName; text: string }[]
}

export function lineOf(plan: Plan, progress: PlanProgress, today: string): PlanLine {
  const { durationDays: total, startDate, completedAt, memberCount, visionTitle } = plan
  const status = planStatus(plan, today)
  const day = status === 'active' ? planDayOn(plan, today) : null
  const rest = status === 'active' ? restOn(plan.rests, today) : null
  const length = t.plural(total, 'plans.card.days')
  const sub = completedAt
    ? t('plans.card.finished', { date: dateNear(createdDay(completedAt), today) })
    : status === 'not_started'
      ? t('plans.card.starts', { date: dateNear(startDate, today) })
      : day === null
        ? length
        : t('plans.card.dayOf', { n: day, total })
  const { habitCount, weekOwed: owed, weekDone: done } = progress

  const chips: (PlanLine['chips'][number] | false)[] = [
    day === null
      ? { icon: 'calendar-outline', text: length }
      : { icon: 'today-outline', text: t('plans.chip.day', { n: day, total }) },
    { icon: 'checkbox-outline', text: t('plans.chip.tasks', { done: plan.taskDone, total: plan.taskTotal }) },
    habitCount > 0 && {
      icon: 'repeat-outline',
      text: t.plural(habitCount, owed > 0 ? 'plans.chip.habitsWeek' : 'plans.chip.habits', { done, owed }),
    },
    rest !== null && { icon: 'moon-outline', text: t('plans.chip.resting', { date: dateNear(rest.to, today) }) },
    memberCount > 1 && { icon: 'people-outline', text: t('plans.chip.members', { n: memberCount }) },
    !!visionTitle && { icon: 'flag-outline', text: visionTitle },
  ]
  return {
    id: plan.id,
    status,
    title: plan.title,
    type: plan.type,
    line: t('plans.card.line', { type: PLAN_TYPE_LOOK[asPlanType(plan.type)].label, sub }),
    pct: progress.pct,
    chips: chips.filter((chip) => chip !== false),
  }
}
