/** What the exercise data calls things, and what the app shows for it. */
export const MUSCLE_WORD = {
  abdominals: 'Abs',
  abductors: 'Outer thighs',
  adductors: 'Inner thighs',
  biceps: 'Biceps',
  calves: 'Calves',
  chest: 'Chest',
  forearms: 'Forearms',
  glutes: 'Glutes',
  hamstrings: 'Hamstrings',
  lats: 'Lats',
  'lower back': 'Lower back',
  'middle back': 'Middle back',
  neck: 'Neck',
  quadriceps: 'Quads',
  shoulders: 'Shoulders',
  traps: 'Traps',
  triceps: 'Triceps',
} as const

export const EQUIPMENT_WORD = {
  bands: 'Bands',
  barbell: 'Barbell',
  'body only': 'No equipment',
  cable: 'Cable',
  dumbbell: 'Dumbbells',
  'e-z curl bar': 'EZ bar',
  'exercise ball': 'Exercise ball',
  'foam roll': 'Foam roller',
  kettlebells: 'Kettlebell',
  machine: 'Machine',
  'medicine ball': 'Medicine ball',
  none: 'No equipment',
  other: 'Other',
} as const

export const LEVEL_WORD = { beginner: 'Beginner', intermediate: 'Some experience', expert: 'Advanced' } as const

export type Muscle = keyof typeof MUSCLE_WORD
export type Equipment = keyof typeof EQUIPMENT_WORD
export type Level = keyof typeof LEVEL_WORD

/** Only "stretching" matters: a search puts it last. */
export const CATEGORIES = [
  'cardio',
  'olympic weightlifting',
  'plyometrics',
  'powerlifting',
  'strength',
  'stretching',
] as const

/** An exercise of the library. A muscle that is primary isn't among the secondary ones. */
export type DbExercise = {
  id: string
  name: string
  primary: Muscle[]
  secondary: Muscle[]
  equipment: Equipment
  level: Level
  category: (typeof CATEGORIES)[number]
}
