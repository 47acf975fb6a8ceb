import { type Answer, ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { surely } from '@/core/data/last-press'
import { isMissing } from '@/core/data/missing'
import { asCircleKind, type CircleKind } from './circle-kinds'
import { loadMyCircles } from './my-circles'
import { type Saved, saved } from './saved'

// Today in one's circles: the shared habit and the day's question.

const NOT_SAVED = 'Could not save that. Check your connection and try again.'

/** Ticks or unticks a circle's habit for oneself. Ticking twice is done once. */
export async function setHabitDone(habitId: string, uid: string, localDate: string, done: boolean): Promise<Saved> {
  const ticks = backend.from('circle_habit_checkins')
  const row = { habit_id: habitId, user_id: uid, local_date: localDate }
  const answer = await surely(`circle tick ${habitId} ${localDate}`, () =>
    ask(done ? ticks.insert(row) : ticks.delete().match(row)),
  )
  return done && answer.state === 'failed' && answer.why === 'taken' ? { ok: true } : saved(answer, NOT_SAVED)
}

type Ticked = (habitId: string, date: string, done: boolean) => void
const listeners = new Set<Ticked>()

/** Hears of ticks that came by themselves, with what was logged, and were taken back so. */
export function onTickedByLog(listener: Ticked): () => void {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

/** Sets a habit's tick for what was logged, and says so to whoever shows it. */
export async function setDoneByLog(...tick: Parameters<typeof setHabitDone>): Promise<Saved> {
  const saved = await setHabitDone(...tick)
  const [habitId, , date, done] = tick
  if (saved.ok) for (const tell of listeners) tell(habitId, date, done)
  return saved
}

export type CircleToday = {
  kind: CircleKind
  habit: { id: string; name: string } | null
  /** Who ticked the habit on the day. */
  done: string[]
  /** Whether the person answered the day's question. */
  answered: boolean
}

type TodayRow = {
  kind: string
  circle_habits: { id: string; name: string; circle_habit_checkins: { user_id: string }[] }[]
}

/** One circle's day. */
export async function loadCircleToday(circleId: string, uid: string, date: string): Promise<Answer<CircleToday>> {
  const [circle, answers] = await Promise.all([
    ask<TodayRow>(
      backend
        .from('circles')
        .select('kind, circle_habits(id, name, circle_habit_checkins(user_id))')
        .eq('id', circleId)
        .is('circle_habits.archived_at', null)
        .eq('circle_habits.circle_habit_checkins.local_date', date)
        .single(),
    ),
    ask(
      backend
        .from('circle_prompt_answers')
        .select('user_id')
        .match({ circle_id: circleId, date, user_id: uid })
        .limit(1),
    ),
  ])
  if (circle.state !== 'ready') return circle
  if (answers.state !== 'ready') return answers
  const [habit] = circle.value.circle_habits
  return {
    state: 'ready',
    value: {
      kind: asCircleKind(circle.value.kind),
      habit: habit ? { id: habit.id, name: habit.name } : null,
      done: habit?.circle_habit_checkins.map(({ user_id }) => user_id) ?? [],
      answered: answers.value.length > 0,
    },
  }
}

export type CircleWaitingRow = {
  circleId: string
  circleName: string
  kind: CircleKind
  /** Its habit was ticked since it was loaded. */
  ticked?: boolean
} & ({ what: 'habit'; habitId: string; habitName: string } | { what: 'question'; habitId: null; habitName: null })

/** The circles from which one is away on a day; null when that can't be told. Without the table nobody is away. */
export async function awayFrom(uid: string, circleIds: string[], date: string): Promise<Set<string> | null> {
  const { data, error } = await backend
    .from('circle_away')
    .select('circle_id, until_date')
    .eq('user_id', uid)
    .in('circle_id', circleIds)
    .lte('from_date', date)
  if (error) return isMissing(error) ? new Set() : null
  const spans = data as { circle_id: string; until_date: string | null }[]
  return new Set(spans.filter((span) => !span.until_date || span.until_date >= date).map((span) => span.circle_id))
}

/** Which of these habits the person ticked on a day; null when that can't be read. */
export async function tickedOf(uid: string, habitIds: string[], date: string): Promise<Set<string> | null> {
  if (habitIds.length === 0) return new Set()
  const { data, error } = await backend
    .from('circle_habit_checkins')
    .select('habit_id')
    .eq('user_id', uid)
    .eq('local_date', date)
    .in('habit_id', habitIds)
  return error ? null : new Set(data.map((tick: { habit_id: string }) => tick.habit_id))
}

/** What still waits in one's circles today: habits first, then questions, each by the circle's name. */
export async function loadWaitingToday(date: string): Promise<Answer<CircleWaitingRow[]>> {
  const circles = await loadMyCircles(date)
  if (circles.state !== 'ready') return circles
  const rows = circles.value.flatMap(({ id, name, kind, habit, away, answered }): CircleWaitingRow[] => {
    const circle = { circleId: id, circleName: name, kind }
    if (away) return []
    if (habit && !habit.mine) return [{ ...circle, what: 'habit', habitId: habit.id, habitName: habit.name }]
    return answered ? [] : [{ ...circle, what: 'question', habitId: null, habitName: null }]
  })
  const rank = (row: CircleWaitingRow) => (row.what === 'habit' ? 0 : 1)
  const value = rows.sort((a, b) => rank(a) - rank(b) || a.circleName.localeCompare(b.circleName))
  return { state: 'ready', value }
}
