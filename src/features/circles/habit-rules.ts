/** What can tick a circle's habit by itself when somebody logs it. */
export const HABIT_SOURCES = ['walk', 'workout', 'reading', 'writing'] as const
export type HabitSource = (typeof HABIT_SOURCES)[number]

/** Each source inside a sentence: "When you log …". */
export const SOURCE_WORDS: Record<HabitSource, string> = {
  walk: 'a walk',
  workout: 'a workout',
  reading: 'reading',
  writing: 'a written page',
}

export const asHabitSource = (value: unknown): HabitSource | null =>
  HABIT_SOURCES.find((source) => source === value) ?? null

/** The first that fits wins: "Walk and read" is a walk. */
const NAMED: [RegExp, HabitSource][] = [
  [/\bwalk/i, 'walk'],
  [/\b(train|gym|workout|work out|lift|run|exercise)/i, 'workout'],
  [/\bread/i, 'reading'],
  [/\b(write|writing|journal|diary|page)/i, 'writing'],
]

/** What a habit's name says about what could tick it. */
export const sourceForHabitName = (name: string): HabitSource | null =>
  NAMED.find(([words]) => words.test(name))?.[1] ?? null

export type HabitToTick = { id: string; circleId: string; source: string | null }

/** The habits that a log ticks: one a circle, those left out that are ticked today or whose circle one is away from. */
export function habitsToTick<T extends HabitToTick>(
  habits: T[],
  source: HabitSource,
  ticked: ReadonlySet<string>,
  away: ReadonlySet<string>,
): T[] {
  const byCircle = new Map<string, T>()
  for (const habit of habits) {
    const { id, circleId } = habit
    if (habit.source !== source || ticked.has(id) || away.has(circleId) || byCircle.has(circleId)) continue
    byCircle.set(circleId, habit)
  }
  return [...byCircle.values()]
}

export function tickedLine(circleNames: string[]): string | null {
  if (circleNames.length === 0) return null
  return `Also ticked in ${circleNames.length === 1 ? circleNames[0] : `${circleNames.length} circles`}`
}
