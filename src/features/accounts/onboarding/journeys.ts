import type { IconName } from '@/ui/icon'

/** What a person may be here for. Their words stand under onb.journey.<key>. */
export const JOURNEYS = [
  { key: 'journaling', icon: 'book-outline' },
  { key: 'expressing', icon: 'create-outline' },
  { key: 'fitness', icon: 'barbell-outline' },
  { key: 'home_exercise', icon: 'home-outline' },
  { key: 'weight_loss', icon: 'walk-outline' },
  { key: 'business', icon: 'briefcase-outline' },
] as const satisfies { key: string; icon: IconName }[]

export type JourneyKey = (typeof JOURNEYS)[number]['key']

type HabitTemplate = {
  icon: string
  emoji: string
  frequency: 'daily' | 'weekly' | 'custom_days'
  /** From 0, Sunday. */
  days: number[]
}

/** A first habit for each of them. The names stand under onb.habit.<key>. */
export const HABIT_TEMPLATES: Record<JourneyKey, HabitTemplate> = {
  journaling: { icon: 'Pencil', emoji: '✏️', frequency: 'daily', days: [] },
  expressing: { icon: 'Music', emoji: '🎵', frequency: 'weekly', days: [] },
  fitness: { icon: 'Dumbbell', emoji: '🏋️', frequency: 'daily', days: [] },
  home_exercise: { icon: 'Flame', emoji: '🔥', frequency: 'custom_days', days: [1, 3, 5] },
  weight_loss: { icon: 'Footprints', emoji: '👣', frequency: 'daily', days: [] },
  business: { icon: 'Target', emoji: '🎯', frequency: 'custom_days', days: [1, 2, 3, 4, 5] },
}
