import { cutText } from '@/core/cut-text'
import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { surely } from '@/core/data/last-press'
import { isMissingSchema } from '@/core/data/missing-growth'
import { writeOver } from '@/core/data/write-over'
import { updateOne } from '@/core/data/writes'
import { moodValence } from '@/features/moods/mood-rules'
import { RUN, runOf } from './routine-rows'
import type { RoutineRunRecord, RunDay } from './routine-rules'

// A routine's run of one day, with an answer a step. What answers do to habits is in `answer-step.ts`.

/** Whole runs, newest first. */
export async function loadRuns(uid: string, from: string, to: string): Promise<Answer<RoutineRunRecord[]>> {
  const rows = backend
    .from('routine_runs')
    .select(RUN)
    .eq('user_id', uid)
    .gte('local_date', from)
    .lte('local_date', to)
    .order('local_date', { ascending: false })
  return mapAnswer(await ask(rows, isMissingSchema), (found) => found.map(runOf))
}

/** What weeks are told from: of each run's answers one done step is enough. */
export async function loadRunDays(uid: string, from: string, to: string): Promise<Answer<RunDay[]>> {
  const rows = backend
    .from('routine_runs')
    .select('routine_id, local_date, finished_at, routine_run_steps(status)')
    .eq('user_id', uid)
    .gte('local_date', from)
    .lte('local_date', to)
    .eq('routine_run_steps.status', 'done')
    .limit(1, { referencedTable: 'routine_run_steps' })
    .order('local_date', { ascending: false })
  return mapAnswer(await ask(rows, isMissingSchema), (found) =>
    found.map((run) => ({
      routineId: run.routine_id,
      localDate: run.local_date,
      finished: run.finished_at !== null,
      didSomething: run.finished_at !== null || run.routine_run_steps.length > 0,
    })),
  )
}

export async function loadRun(routineId: string, day: string): Promise<Answer<RoutineRunRecord | null>> {
  const row = backend.from('routine_runs').select(RUN).eq('routine_id', routineId).eq('local_date', day).maybeSingle()
  return mapAnswer(await ask(row, isMissingSchema), (found) => found && runOf(found))
}

/** The day's run, made when there is none. Two that make it at once get the same one. */
export async function ensureRun(
  uid: string,
  routineId: string,
  day: string,
  lighter = false,
): Promise<RoutineRunRecord | null> {
  const row = { user_id: uid, routine_id: routineId, local_date: day, lighter }
  const made = await surely(`run ${routineId} ${day}`, () =>
    ask(backend.from('routine_runs').insert(row).select(RUN).single()),
  )
  if (made.state === 'ready') return runOf(made.value)
  if (made.state === 'missing' || made.why === 'offline') return null
  const stored = await loadRun(routineId, day)
  return stored.state === 'ready' ? stored.value : null
}

type RunWords = Parameters<typeof updateOne<'routine_runs'>>[2]

/** Answers the run as it is now. */
const change = async (run: RoutineRunRecord, words: RunWords, to: Partial<RoutineRunRecord>) =>
  mapAnswer(await updateOne('routine_runs', run.id, words), () => ({ ...run, ...to }))

const MOST_NOTE = 500

export type RunNote = { note: string }

const noteOf = ({ note = '' }: Partial<RunNote>) => ({ note: cutText(note.trim(), MOST_NOTE).trim() || null })

/**
 * Without words its note stays as it is stored: another phone may have written one. `seen` is what the person knows to have
 * stood there; with other words there it isn't finished yet.
 */
export async function finishRun(
  run: RoutineRunRecord,
  { note }: Partial<RunNote> = {},
  seen: readonly Partial<RunNote>[] = [],
): Promise<Answer<RoutineRunRecord>> {
  if (note !== undefined) {
    const noted = await writeOver('routine_runs', run.id, noteOf({ note }), { seen: seen.map(noteOf) })
    if (noted.state !== 'ready') return noted
  }
  const finishedAt = run.finishedAt ?? new Date().toISOString()
  const finished = await updateOne('routine_runs', run.id, { finished_at: finishedAt }, { back: ['note'] })
  return mapAnswer(finished, (stored) => ({ ...run, finishedAt, note: stored.note }))
}

/** Its answers and its note stay. */
export const reopenRun = (run: RoutineRunRecord) => change(run, { finished_at: null }, { finishedAt: null })

export const setLighter = (run: RoutineRunRecord, lighter: boolean) => change(run, { lighter }, { lighter })

/** The day's page tells how hard a day is. */
export async function moodOn(uid: string, day: string): Promise<{ mood: string | null; hard: boolean }> {
  const page = await ask(
    backend.from('journal_entries').select('mood').eq('user_id', uid).eq('date', day).maybeSingle(),
  )
  const mood = page.state === 'ready' ? (page.value?.mood ?? null) : null
  const valence = moodValence(mood)
  return { mood, hard: valence === 'low' || valence === 'rough' }
}

const RUNS_FOR_USUAL = 10
const LEAST_RUNS = 3
const MOST_MINUTES = 180

export function medianMinutes(values: readonly number[]): number | null {
  const sorted = values.filter(Number.isFinite).sort((a, b) => a - b)
  const [below, above] = [sorted[(sorted.length - 1) >> 1], sorted[sorted.length >> 1]]
  return below === undefined || above === undefined ? null : (below + above) / 2
}

/** How long the routine usually takes, of its last finished runs; null while there are too few to tell. */
export async function usualMinutes(routineId: string): Promise<number | null> {
  const rows = backend
    .from('routine_runs')
    .select('started_at, finished_at')
    .eq('routine_id', routineId)
    .not('finished_at', 'is', null)
    .order('finished_at', { ascending: false })
    .limit(RUNS_FOR_USUAL)
  const runs = await ask(rows, isMissingSchema)
  if (runs.state !== 'ready') return null
  const lengths = runs.value
    .map(({ started_at, finished_at }) => (Date.parse(finished_at ?? '') - Date.parse(started_at)) / 60_000)
    .filter((length) => length > 0)
  const usual = lengths.length < LEAST_RUNS ? null : Math.round(medianMinutes(lengths) ?? 0)
  return usual && usual <= MOST_MINUTES ? usual : null
}
