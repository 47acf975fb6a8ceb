import type { Habit } from '@/features/habit-rows/habits-store'
import type { HabitIdea } from '@/features/habits/ideas'
import { cleanTarget, type HabitExtras, type HabitKind } from '@/features/habits/kinds-store'
import type { HabitFields } from '@/features/habits/list/page-store'
import { iconForName } from '@/features/habits/looks'
import type { Plan } from '@/features/plan-rows/plans-store'

export type Frequency = 'daily' | 'weekly' | 'custom_days'

/** What the form holds of a habit. */
export type HabitDraft = {
  name: string
  icon: string
  /** The icon was chosen, and typing a name no longer changes it. */
  iconPicked: boolean
  color: string
  frequency: Frequency
  days: number[]
  isPublic: boolean
  planId: string | null
  cue: string
  kind: HabitKind
  target: string
  /** Comes with an idea alone, and isn't shown. */
  small: string | null
  /** What the idea was called, as its small version says nothing of another habit. */
  idea: string | null
}

/** The columns that the server has, and the form offers. */
export type Offered = { plans: boolean; cues: boolean; kinds: boolean }

export const MAX_NAME = 60
export const MAX_CUE = 120
const TARGET = 8

export const EMPTY_DRAFT: HabitDraft = {
  name: '',
  icon: 'Target',
  iconPicked: false,
  color: 'amber',
  frequency: 'daily',
  days: [],
  isPublic: false,
  planId: null,
  cue: '',
  kind: 'do',
  target: String(TARGET),
  small: null,
  idea: null,
}

export const draftOf = (habit: Habit, extras: HabitExtras | undefined): HabitDraft => ({
  ...EMPTY_DRAFT,
  name: habit.name,
  icon: habit.icon ?? EMPTY_DRAFT.icon,
  iconPicked: true,
  color: habit.color ?? EMPTY_DRAFT.color,
  frequency: habit.frequency as Frequency,
  days: habit.customDays,
  isPublic: habit.isPublic,
  planId: habit.planId,
  cue: habit.cue ?? '',
  kind: extras?.kind ?? 'do',
  target: String(extras?.targetCount ?? TARGET),
})

export const withName = (draft: HabitDraft, name: string): HabitDraft => ({
  ...draft,
  name,
  icon: (!draft.iconPicked && iconForName(name)) || draft.icon,
})

export const withIdea = (draft: HabitDraft, idea: HabitIdea, offered: Offered): HabitDraft => ({
  ...draft,
  name: idea.name,
  icon: idea.icon,
  iconPicked: true,
  color: idea.color,
  frequency: idea.frequency,
  days: idea.days ?? [],
  ...(offered.kinds && {
    kind: idea.kind,
    target: String(idea.target ?? TARGET),
    small: idea.small ?? null,
    idea: idea.name,
  }),
  ...(offered.cues && { cue: idea.cue ?? '' }),
})

/** The weekdays as the chips give them: all seven come as none, which is every day. */
export const onDays = (before: HabitDraft, days: number[]): Partial<HabitDraft> =>
  days.length === 0 && before.days.length > 1 ? { frequency: 'daily', days } : { days }

export const isComplete = ({ name, frequency, days }: HabitDraft): boolean =>
  name.trim() !== '' && (frequency !== 'custom_days' || days.length > 0)

const LITTLE_WORDS = /^(?:an?|the|my|one|to|in|on|at|by|for|of|with|before|today|minutes)$/
const wordsOf = (name: string): string[] =>
  (name.toLowerCase().match(/\p{L}+/gu) ?? []).filter((word) => !LITTLE_WORDS.test(word))

/** The idea's small version, unless another name was written over the idea's. */
function smallOf({ name, small, idea }: HabitDraft): { small_version?: string } {
  const words = wordsOf(name)
  const isThat = !idea || wordsOf(idea).some((word) => words.includes(word))
  return small && isThat ? { small_version: small } : {}
}

export const fieldsOf = (draft: HabitDraft, offered: Offered): HabitFields => ({
  name: draft.name.trim(),
  icon: draft.icon,
  color: draft.color,
  frequency: draft.frequency,
  custom_days: draft.frequency === 'custom_days' ? draft.days : [],
  is_public: draft.isPublic,
  ...(offered.plans && { plan_id: draft.planId }),
  ...(offered.cues && { cue: draft.cue.trim().slice(0, MAX_CUE) || null }),
  ...(offered.kinds && {
    kind: draft.kind,
    target_count: draft.kind === 'count' ? (cleanTarget(draft.target) ?? TARGET) : null,
    ...smallOf(draft),
  }),
})

type Base = Pick<Habit, 'id' | 'createdAt' | 'sortOrder' | 'logs'>

/** The habit as the next load will have it. */
export function savedAs(draft: HabitDraft, base: Base, known?: HabitExtras): { habit: Habit; extras: HabitExtras } {
  const {
    name,
    custom_days,
    target_count = null,
    small_version = null,
  } = fieldsOf(draft, { plans: true, cues: true, kinds: true })
  const { icon, color, frequency, isPublic, planId, kind } = draft
  const cue = draft.cue.trim() || null
  const extras = known ?? { smallVersion: small_version, pausedFrom: null, pausedUntil: null }
  return {
    habit: { ...base, name, icon, color, frequency, customDays: custom_days, isPublic, planId, cue },
    extras: { ...extras, kind, targetCount: target_count },
  }
}

/** The plans that a habit can belong to, the latest first. One that is finished stays only where it is chosen. */
export const planChoices = (plans: Plan[], chosen: string | null): Plan[] =>
  plans
    .filter(({ id, completedAt }) => !completedAt || id === chosen)
    .sort((a, b) => (a.startDate < b.startDate ? 1 : a.startDate > b.startDate ? -1 : 0))
