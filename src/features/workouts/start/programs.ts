import type { Program, ProgramExercise } from '../program-rules'

/** "Back Squat 3x8", "Plank 3x45s". */
const exercise = (text: string): ProgramExercise => {
  const [, name = '', sets, count, timed] = /^(.+) (\d+)x(\d+)(s?)$/.exec(text) ?? []
  return { name, sets: Number(sets), ...(timed ? { seconds: Number(count) } : { reps: Number(count) }) }
}

const day = (label: string, short: string, exercises: string) => ({
  label,
  short,
  exercises: exercises.split(', ').map(exercise),
})

export const PROGRAMS: Program[] = [
  {
    id: 'full-body',
    title: 'Beginner full body',
    line: '3 days a week, about 35 min',
    picture: 'Bodyweight Squat',
    days: [
      day(
        'Full body A',
        'Day A',
        'Back Squat 3x8, Dumbbell Bench Press 3x10, Barbell Row 3x8, Overhead Press 3x8, Plank 3x45s',
      ),
      day(
        'Full body B',
        'Day B',
        'Romanian Deadlift 3x10, Lat Pulldown 3x10, Incline Dumbbell Press 3x10, Goblet Squat 3x12, Dead Bug 3x10',
      ),
    ],
  },
  {
    id: 'ppl',
    title: 'Push, Pull, Legs',
    line: '3 to 6 days a week, about 50 min, gym',
    picture: 'Bench Press',
    days: [
      day(
        'Push day',
        'Push',
        'Bench Press 4x8, Overhead Press 3x8, Incline Dumbbell Press 3x10, Lateral Raise 3x12, Triceps Pushdown 3x12',
      ),
      day(
        'Pull day',
        'Pull',
        'Deadlift 3x5, Lat Pulldown 3x10, Seated Cable Row 3x10, Face Pull 3x15, Dumbbell Curl 3x12',
      ),
      day('Leg day', 'Legs', 'Back Squat 4x8, Romanian Deadlift 3x10, Leg Press 3x12, Leg Curl 3x12, Calf Raise 3x15'),
    ],
  },
  {
    id: 'home',
    title: 'Home, no equipment',
    line: 'Any day, about 25 min, nothing needed',
    picture: 'Push Up',
    noGear: true,
    days: [
      day(
        'Home workout',
        'Home',
        'Push Up 3x10, Bodyweight Squat 3x15, Lunge 3x10, Glute Bridge 3x15, Plank 3x30s, Mountain Climber 3x30s',
      ),
    ],
  },
  {
    id: 'quick',
    title: '20 minute quick',
    line: 'When time is short, 4 exercises',
    picture: 'Plank',
    days: [day('Quick 20', 'Quick', 'Goblet Squat 3x10, Push Up 3x10, Dumbbell Row 3x10, Plank 3x30s')],
  },
]

/** The day of a program that was done last, by the names of the latest workouts; -1 for none of them. */
function lastDayOf({ days }: Program, newestFirst: (string | null)[]): number {
  const labels = days.map(({ label }) => label.toLowerCase())
  const done = newestFirst.map((name) => labels.indexOf(name?.trim().toLowerCase() ?? ''))
  return done.find((place) => place >= 0) ?? -1
}

/** The day after the one done last, by the names of the latest workouts. */
export const nextDayIndex = (program: Program, newestFirst: (string | null)[]): number =>
  (lastDayOf(program, newestFirst) + 1) % program.days.length

/** What comes next in a program that somebody has begun; null where there is nothing to choose. */
export const nextDay = (program: Program, newestFirst: (string | null)[]): string | null =>
  program.days.length > 1 && lastDayOf(program, newestFirst) >= 0
    ? (program.days[nextDayIndex(program, newestFirst)]?.label ?? null)
    : null

export const targetLine = ({ sets, reps, seconds }: ProgramExercise): string =>
  reps === undefined ? `${sets} × ${seconds} s` : `${sets} × ${reps}`
