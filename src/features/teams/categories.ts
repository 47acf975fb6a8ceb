import type { NotebookLook } from '@/core/look/notebook'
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

export function categoryLook(look: NotebookLook): Record<VisionCategory, CategoryLook> {
  const as = (label: string, icon: IconName, color: string) => ({
    label,
    icon,
    color,
    tile: look.raised,
    line: look.line,
  })
  return {
    family: as('Family', 'home', look.inkSoft),
    co_founders: as('Co-founders', 'briefcase', look.amberText),
    mastermind: as('Mastermind', 'bulb', look.inkSoft),
    fitness_cohort: as('Fitness cohort', 'barbell', look.green),
    study_group: as('Study group', 'school', look.inkSoft),
    friends: as('Friends', 'people', look.amberText),
    custom: as('Custom', 'sparkles', look.inkSoft),
  }
}
