import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { changed } from '@/core/data/changed'
import { isMissingSchema } from '@/core/data/missing-growth'
import { writeOver } from '@/core/data/write-over'
import { addOnce, updateOne } from '@/core/data/writes'
import { type Habit, localToday } from '@/features/habit-rows/habits-store'
import { countsOver, type HabitExtras, loadCounts, loadHabitExtras } from '@/features/habits/kinds-store'
import { loadRuleTicks } from '@/features/habits/rule-ticks'
import { loadGrowth } from '@/features/plan-rows/habits-and-plans'
import type { HabitsPage } from './list-rules'

/** Each habit's longest run ever. The days that a screen loads end some weeks ago. */
export async function loadBests(): Promise<Map<string, number> | null> {
  const found = await ask(backend.rpc('habit_bests'))
  return found.state === 'ready' ? new Map(found.value.map(({ habit_id, best }) => [habit_id, best])) : null
}

/** Rejects when the habits can't be loaded; what else fails stays as it is shown by then. */
export async function loadHabitsPage(uid: string, shown: () => HabitsPage | null): Promise<HabitsPage> {
  const today = localToday()
  const [growth, extrasFound, ticksFound, bestsFound, countOf] = await Promise.all([
    loadGrowth(uid),
    loadHabitExtras(uid),
    loadRuleTicks(uid, today),
    loadBests(),
    loadCounts(uid, today),
  ])
  if (!growth?.habitsLoaded) throw new Error("The habits couldn't be loaded")
  const { habits, planLinkReady, cueReady } = growth
  const before = shown()
  const extras = extrasFound.state === 'ready' ? extrasFound.value : (before?.extras ?? null)
  return {
    habits,
    planLinkReady,
    cueReady,
    plans: growth.plansLoaded ? growth.plans : (before?.plans ?? []),
    extras,
    counts: { date: today, byHabit: await countsOf(extras, countOf) },
    ruleTicks: ticksFound
      ? { date: today, byHabit: new Map(Object.entries(ticksFound)) }
      : (before?.ruleTicks ?? { date: '', byHabit: new Map() }),
    bests: bestsFound ?? before?.bests ?? new Map(),
  }
}

const countHabits = (extras: Map<string, HabitExtras> | null): string[] =>
  [...(extras ?? [])].filter(([, { kind }]) => kind === 'count').map(([id]) => id)

const countsOf = async (extras: Map<string, HabitExtras> | null, countOf: (habitId: string) => Promise<number>) =>
  new Map(await Promise.all(countHabits(extras).map(async (id) => [id, await countOf(id)] as const)))

/** What the phone kept of the page, with all that was counted here today: the next press goes on from there. */
export async function withCountsHere(uid: string, copy: HabitsPage): Promise<HabitsPage> {
  const date = localToday()
  const kept = copy.counts.date === date ? copy.counts.byHabit : new Map<string, number>()
  return { ...copy, counts: { date, byHabit: await countsOver(uid, date, kept, countHabits(copy.extras)) } }
}

/** Puts a habit away, or brings it back. */
export const setArchived = (habitId: string, archived: boolean): Promise<Answer<unknown>> =>
  updateOne('habits', habitId, { archived_at: archived ? new Date().toISOString() : null })

/** Stores the places that differ from those before. */
export async function savePlaces(before: Habit[], after: Habit[]): Promise<Answer<unknown>> {
  const stored = new Map(before.map(({ id, sortOrder }) => [id, sortOrder]))
  const answers = await Promise.all(
    after
      .filter(({ id, sortOrder }) => stored.get(id) !== sortOrder)
      .map(({ id, sortOrder }) => updateOne('habits', id, { sort_order: sortOrder })),
  )
  // One that another phone deleted needs no place.
  const unsaved = answers.find((answer) => answer.state === 'failed' && answer.why !== 'gone')
  return unsaved ?? { state: 'ready', value: null }
}

export type HabitFields = {
  name: string
  icon: string
  color: string
  frequency: string
  custom_days: number[]
  is_public: boolean
  plan_id?: string | null
  cue?: string | null
  kind?: string
  target_count?: number | null
  small_version?: string
}

type HabitWrite =
  | { id: string; fields: Partial<HabitFields>; seen: Partial<HabitFields>[] }
  | { newId: string; uid: string; place: number; fields: HabitFields }

/**
 * Changes a habit over what was `seen` of it, or makes one, and answers which it is. `isPlain`: the server lacks a newer
 * column, and the habit was saved without its plan, cue and kind.
 */
export async function saveHabit(habit: HabitWrite): Promise<Answer<{ id: string; isPlain: boolean }>> {
  const write = async (fields: Partial<HabitFields>): Promise<Answer<{ id: string }>> => {
    if ('id' in habit && Object.keys(fields).length === 0) return { state: 'ready', value: { id: habit.id } }
    if ('id' in habit) {
      const asked = { seen: habit.seen, back: ['id'] as const, isMissing: isMissingSchema }
      const changes = await writeOver('habits', habit.id, fields, asked)
      // Without an answer these words may stand there.
      if (changes.state === 'failed' && ['newer', 'offline'].includes(changes.why)) changed('habits')
      return changes
    }
    // A new habit has all of them.
    const row = { id: habit.newId, user_id: habit.uid, ...(fields as HabitFields), sort_order: habit.place }
    const tells = Object.keys(fields) as (keyof HabitFields)[]
    return addOnce('habits', row, { tells, back: ['id'], isMissing: isMissingSchema })
  }
  const saved = await write(habit.fields)
  if (saved.state === 'ready') return { state: 'ready', value: { id: saved.value.id, isPlain: false } }
  const { plan_id, cue, kind, target_count, small_version, ...plain } = habit.fields
  const hasNewer = plan_id !== undefined || cue !== undefined || kind !== undefined
  if (saved.state !== 'missing' || !hasNewer) return saved
  return mapAnswer(await write(plain), ({ id }) => ({ id, isPlain: true }))
}
