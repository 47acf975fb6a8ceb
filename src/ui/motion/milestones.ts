import { within } from '@/core/cut-text'
import { t } from '@/core/look/texts'

export type MomentWords = { title: string; sub: string }

const STREAKS = [7, 14, 30, 60, 90, 180, 365]
const QUARTERS = [100, 75, 50, 25] as const

/** The words for a count of days that is worth a card of its own. */
export function streakMilestone(days: number): MomentWords | null {
  if (STREAKS.includes(days)) return { title: t(`kept.streak.${days}`), sub: t(`kept.streak.${days}.sub`) }
  if (days <= 365 || days % 365 !== 0) return null
  const n = days / 365
  return { title: t('kept.streak.years', { n }), sub: t('kept.streak.years.sub', { n }) }
}

/** The highest quarter that a change of progress has passed. */
export const planMilestone = (before: number, after: number) =>
  QUARTERS.find((quarter) => before < quarter && quarter <= after) ?? null

export const planMilestoneWords = (milestone: number, plan: string): MomentWords => ({
  title: t(`kept.plan.${milestone}`, { plan: within(plan) }),
  sub: t(`kept.plan.${milestone}.sub`),
})
