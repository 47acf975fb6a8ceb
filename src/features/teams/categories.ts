import type { Palette } from '@/core/look/theme'
import type { IconName } from '@/ui/icon'

/** The kinds of group that share a goal, in the order in which they are offered. */
export const VISION_CATEGORIES = [
  'family',
  'co_founders',
  'mastermind',
  'fitness_cohort',
  'study_group',
  'friends',
  'custom',
] as const
export type VisionCategory = (typeof VISION_CATEGORIES)[number]

export const asCategory = (value: unknown): VisionCategory =>
  VISION_CATEGORIES.find((category) => category === value) ?? 'custom'

type CategoryLook = { label: string; icon: IconName; color: string; tile: string; line: string }

export function categoryLook(palette: Palette): Record<VisionCategory, CategoryLook> {
  const look = (label: string, icon: IconName, color: string) => ({
    label,
    icon,
    color,
    tile: palette.cardSunken,
    line: palette.border,
  })
  return {
    family: look('Family', 'home', palette.inkMid),
    co_founders: look('Co-founders', 'briefcase', palette.actionSoftInk),
    mastermind: look('Mastermind', 'bulb', palette.inkMid),
    fitness_cohort: look('Fitness cohort', 'barbell', palette.success),
    study_group: look('Study group', 'school', palette.inkMid),
    friends: look('Friends', 'people', palette.actionSoftInk),
    custom: look('Custom', 'sparkles', palette.inkMid),
  }
}
