export const EXERCISE_GROUPS = ['Chest', 'Back', 'Shoulders', 'Legs', 'Arms', 'Core', 'Full body'] as const

export type ExerciseGroup = (typeof EXERCISE_GROUPS)[number]
export type CatalogueExercise = { name: string; group: ExerciseGroup; bodyweight?: true }

/** A star marks what needs no equipment. Searches keep this order. */
const NAMES: Record<ExerciseGroup, string> = {
  Chest: `Bench Press, Incline Bench Press, Decline Bench Press, Dumbbell Bench Press, Incline Dumbbell Press,
    Dumbbell Fly, Cable Fly, Chest Press Machine, Pec Deck, Push Up*, Incline Push Up*, Dip*`,
  Back: `Pull Up*, Chin Up*, Inverted Row*, Lat Pulldown, Straight Arm Pulldown, Barbell Row, Dumbbell Row,
    Seated Cable Row, T Bar Row, Deadlift, Rack Pull, Face Pull, Back Extension*`,
  Shoulders: `Overhead Press, Dumbbell Shoulder Press, Arnold Press, Machine Shoulder Press, Lateral Raise,
    Cable Lateral Raise, Front Raise, Rear Delt Fly, Upright Row, Shrug, Pike Push Up*`,
  Legs: `Back Squat, Front Squat, Goblet Squat, Hack Squat, Leg Press, Romanian Deadlift, Sumo Deadlift,
    Bulgarian Split Squat, Lunge*, Walking Lunge, Step Up, Leg Extension, Leg Curl, Hip Thrust, Glute Bridge*,
    Calf Raise, Seated Calf Raise, Bodyweight Squat*, Box Jump*`,
  Arms: `Barbell Curl, Dumbbell Curl, Hammer Curl, Preacher Curl, Cable Curl, Concentration Curl, Triceps Pushdown,
    Overhead Triceps Extension, Skullcrusher, Close Grip Bench Press, Bench Dip*, Wrist Curl`,
  Core: `Plank*, Side Plank*, Hanging Leg Raise*, Leg Raise*, Crunch*, Bicycle Crunch*, Cable Crunch, Russian Twist*,
    Ab Wheel Rollout*, Dead Bug*, Mountain Climber*`,
  'Full body': 'Kettlebell Swing, Burpee*, Thruster, Power Clean, Clean and Press, Jumping Jack*',
}

export const EXERCISE_CATALOGUE: CatalogueExercise[] = EXERCISE_GROUPS.flatMap((group) =>
  NAMES[group]
    .split(/,\s*/)
    .map((entry) =>
      entry.endsWith('*') ? { name: entry.slice(0, -1), group, bodyweight: true as const } : { name: entry, group },
    ),
)

/** What people type for a catalogue name. */
const SHORT_FORMS: Record<string, string[]> = {
  'Bench Press': ['bench', 'bench press'],
  'Incline Bench Press': ['incline bench'],
  'Back Squat': ['squat', 'squats', 'back squat'],
  'Front Squat': ['front squat'],
  Deadlift: ['deadlift', 'deadlifts', 'dl'],
  'Romanian Deadlift': ['rdl', 'rdls'],
  'Overhead Press': ['ohp', 'overhead press', 'shoulder press', 'military press'],
  'Barbell Row': ['row', 'rows'],
  'Pull Up': ['pull up', 'pull ups', 'pullup', 'pullups'],
  'Chin Up': ['chin up', 'chin ups', 'chinups'],
  'Push Up': ['push up', 'push ups', 'pushup', 'pushups'],
  Dip: ['dips', 'dip'],
  Plank: ['plank', 'planks'],
  Lunge: ['lunge', 'lunges'],
  'Hip Thrust': ['hip thrust', 'hip thrusts'],
  'Lat Pulldown': ['lat pulldown', 'pulldown', 'pulldowns'],
  'Leg Press': ['leg press'],
  'Calf Raise': ['calf raise', 'calf raises'],
  Crunch: ['crunches'],
  Burpee: ['burpees'],
  // Not in the catalogue, and no "Walking Lunge".
  Walk: ['walk', 'walks'],
}

export const EXERCISE_ALIASES: ReadonlyMap<string, string> = new Map(
  Object.entries(SHORT_FORMS).flatMap(([name, forms]) => forms.map((form) => [form, name] as const)),
)
