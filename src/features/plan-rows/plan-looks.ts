/*
 * Gives plan types, statuses and outcomes their labels, icons and accent colours. The lists of
 * types and outcomes are the source: their union types are derived from them, and the records
 * keyed by those unions don't compile while an entry is missing. A type that comes as plain text
 * goes through `asPlanType` first, so that looking up its look finds an entry.
 */
import type { IconName } from '@/ui/icon'
import type { PlanStatus } from './status-rules'

export const PLAN_TYPES = ['fitness', 'business', 'wellness', 'journaling', 'learning', 'custom'] as const
export type PlanType = (typeof PLAN_TYPES)[number]

/** Its accent is one colour in the light look and another in the dark one. */
type PlanTypeLook = { label: string; icon: IconName; day: string; night: string }

export const PLAN_TYPE_LOOK: Record<PlanType, PlanTypeLook> = {
  fitness: { label: 'Fitness', icon: 'barbell-outline', day: '#3E8A63', night: '#7BC5A0' },
  business: { label: 'Business', icon: 'briefcase-outline', day: '#A8641C', night: '#F2B66D' },
  wellness: { label: 'Wellness', icon: 'heart-outline', day: '#B4483F', night: '#E5675C' },
  journaling: { label: 'Journaling', icon: 'book-outline', day: '#8A5BAE', night: '#C9A0E5' },
  learning: { label: 'Learning', icon: 'school-outline', day: '#3B74A8', night: '#6FA8DC' },
  custom: { label: 'Custom', icon: 'sparkles-outline', day: '#A8641C', night: '#F2B66D' },
}

/**
 * Compares exactly, so "Fitness" with a capital, null or a type that isn't listed all become
 * "custom".
 */
export const asPlanType = (value: unknown): PlanType => PLAN_TYPES.find((type) => type === value) ?? 'custom'

export const planTypeAccent = (type: PlanType, night: boolean): string => PLAN_TYPE_LOOK[type][night ? 'night' : 'day']

/**
 * A plan that is "not_started" is shown as "Upcoming".
 */
export const PLAN_STATUS_LABEL: Record<PlanStatus, string> = {
  active: 'Active',
  completed: 'Completed',
  not_started: 'Upcoming',
  overdue: 'Overdue',
}

/** How a plan went, in the order in which it is asked. */
export const PLAN_OUTCOMES = ['worked', 'partial', 'flopped', 'abandoned'] as const
export type PlanOutcome = (typeof PLAN_OUTCOMES)[number]

export const OUTCOME_LOOK: Record<PlanOutcome, { label: string; icon: IconName }> = {
  worked: { label: 'Worked', icon: 'checkmark-circle' },
  partial: { label: 'Partly', icon: 'contrast' },
  flopped: { label: "Didn't work", icon: 'close-circle' },
  abandoned: { label: 'Dropped', icon: 'remove-circle' },
}
