import type { IconName } from '@/ui/icon'

type KindLook = { label: string; icon: IconName }

/** What somebody can write down as done, in the order in which it is offered. */
export const ACTIVITY_KINDS = {
  walk: { label: 'Walk', icon: 'walk-outline' },
  gym: { label: 'Gym', icon: 'barbell-outline' },
  run: { label: 'Run', icon: 'flash-outline' },
  cycle: { label: 'Cycle', icon: 'bicycle-outline' },
  sport: { label: 'Sport', icon: 'basketball-outline' },
  stretch: { label: 'Stretch', icon: 'body-outline' },
  meditation: { label: 'Meditation', icon: 'leaf-outline' },
  diet: { label: 'Diet', icon: 'nutrition-outline' },
  skincare: { label: 'Routine', icon: 'sparkles-outline' },
  other: { label: 'Other', icon: 'ellipsis-horizontal-outline' },
} satisfies Record<string, KindLook>

export type ActivityKind = keyof typeof ACTIVITY_KINDS

/** How a stored kind shows. One that this app doesn't know is another activity. */
export const kindLook = (kind: string): KindLook => ACTIVITY_KINDS[kind as ActivityKind] ?? ACTIVITY_KINDS.other

/** The phone's health records number their kinds of exercise. */
const TYPES: Record<number, [name: string, kind: ActivityKind]> = {
  2: ['Badminton', 'sport'],
  4: ['Baseball', 'sport'],
  5: ['Basketball', 'sport'],
  8: ['Cycling', 'cycle'],
  9: ['Indoor cycling', 'cycle'],
  10: ['Boot camp', 'gym'],
  11: ['Boxing', 'sport'],
  13: ['Calisthenics', 'gym'],
  14: ['Cricket', 'sport'],
  16: ['Dancing', 'other'],
  25: ['Elliptical', 'other'],
  26: ['Exercise class', 'other'],
  32: ['Golf', 'sport'],
  33: ['Guided breathing', 'meditation'],
  34: ['Gymnastics', 'other'],
  35: ['Handball', 'sport'],
  36: ['Interval training', 'gym'],
  37: ['Hiking', 'walk'],
  41: ['Jump rope', 'other'],
  44: ['Martial arts', 'sport'],
  48: ['Pilates', 'stretch'],
  51: ['Climbing', 'other'],
  53: ['Rowing', 'other'],
  54: ['Rowing machine', 'other'],
  55: ['Rugby', 'sport'],
  56: ['Running', 'run'],
  57: ['Treadmill run', 'run'],
  64: ['Football', 'sport'],
  66: ['Squash', 'sport'],
  68: ['Stair climbing', 'other'],
  69: ['Stair machine', 'other'],
  70: ['Strength training', 'gym'],
  71: ['Stretching', 'stretch'],
  73: ['Open water swim', 'other'],
  74: ['Pool swim', 'other'],
  75: ['Table tennis', 'sport'],
  76: ['Tennis', 'sport'],
  78: ['Volleyball', 'sport'],
  79: ['Walking', 'walk'],
  81: ['Weightlifting', 'gym'],
  83: ['Yoga', 'stretch'],
}

export const exerciseName = (type: number | null | undefined): string => TYPES[type ?? -1]?.[0] ?? 'Workout'
export const exerciseKind = (type: number): ActivityKind => TYPES[type]?.[1] ?? 'other'
