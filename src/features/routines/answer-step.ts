import { cutText } from '@/core/cut-text'
import { type Answer, ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { surely } from '@/core/data/last-press'
import { uuidv4 } from '@/core/ids'
import type { RoutineRunRecord, RoutineStep, StepAnswer, StepStatus } from './routine-rules'

/**
 * What answering a step did to the habit that it is linked with. already: it was kept before. set_aside: that day is
 * marked as skipped, and stays so. past_day: habits are only ticked on their day.
 */
export type HabitEffect = {
  kind: 'kept' | 'already' | 'set_aside' | 'undone' | 'failed' | 'undo_failed' | 'past_day'
  habitId: string
}

export type Answered =
  { ok: true; run: RoutineRunRecord; habit?: HabitEffect | undefined } | { ok: false; habit?: HabitEffect | undefined }

type Options = {
  /** Whether habits may be ticked: only on the day itself. */
  habits: boolean
  routineName: string
}

/** Begins the note of a day that a step has ticked. Whatever a person writes there by hand takes the note away. */
const TICK_NOTE = 'Ticked by a step in '

type Link = Pick<StepAnswer, 'tickedHabitId' | 'tickedHabitLogId'>
const NO_LINK: Link = { tickedHabitId: null, tickedHabitLogId: null }

/**
 * Answers a step of a stored run, or takes its answer back with null. Call it once a step at a time. A done step also
 * ticks the habit that it is linked with, where that day is still open, and taking it back unticks just that.
 */
export async function answerStep(
  uid: string,
  run: RoutineRunRecord,
  step: Pick<RoutineStep, 'id' | 'habitId'>,
  status: StepStatus | null,
  { habits, routineName }: Options,
): Promise<Answered> {
  const known = run.steps[step.id]
  const isKnown = status === 'done' || !step.habitId || known?.tickedHabitLogId
  const before = isKnown ? known : await storedLink(run, step)
  // Whoever doesn't know the tick would leave it behind.
  if (before === 'unread') return { ok: false, habit: { kind: 'undo_failed', habitId: step.habitId ?? '' } }
  let habit: HabitEffect | undefined

  if (status !== 'done' && before?.tickedHabitLogId) {
    const habitId = before.tickedHabitId ?? step.habitId ?? ''
    const undone = await undoTick(before.tickedHabitLogId)
    if (undone.state !== 'ready') return { ok: false, habit: { kind: 'undo_failed', habitId } }
    // A habit that the person has kept by hand since stays kept, and mustn't be told of as taken back.
    const stays = undone.value.length === 0 && (await standing(habitId, run.localDate)) === 'already'
    habit = { kind: stays ? 'already' : 'undone', habitId }
  }

  if (status === null) {
    const taken = await surely(`step ${run.id} ${step.id}`, () =>
      ask(backend.from('routine_run_steps').delete().eq('run_id', run.id).eq('step_id', step.id)),
    )
    if (taken.state !== 'ready') return { ok: false, habit }
    const { [step.id]: _, ...steps } = run.steps
    return { ok: true, run: { ...run, steps }, habit }
  }

  let link: Link = status === 'done' && before?.tickedHabitLogId ? before : NO_LINK
  const toTick = status === 'done' && !link.tickedHabitLogId ? step.habitId : null
  if (toTick) {
    const kind = habits ? await standing(toTick, run.localDate) : 'past_day'
    if (kind) habit = { kind, habitId: toTick }
    // It may be this very step that has kept it, on another phone. Then taking it back goes on unticking it.
    if (kind === 'already') {
      const stored = await storedLink(run, step)
      if (stored === 'unread') return { ok: false }
      link = stored ?? NO_LINK
    } else if (!kind) link = { tickedHabitId: toTick, tickedHabitLogId: uuidv4() }
  }

  const answer = { status, at: new Date().toISOString() }
  const row = {
    run_id: run.id,
    step_id: step.id,
    user_id: uid,
    ...answer,
    ticked_habit_id: link.tickedHabitId,
    ticked_habit_log_id: link.tickedHabitLogId,
  }
  const written = await surely(`step ${run.id} ${step.id}`, () =>
    ask(backend.from('routine_run_steps').upsert(row, { onConflict: 'run_id,step_id' })),
  )
  if (written.state !== 'ready') return { ok: false, habit: habit?.kind === 'undone' ? habit : undefined }

  if (toTick && link.tickedHabitLogId && !habit) {
    const log = { id: link.tickedHabitLogId, habit_id: toTick, user_id: uid, date: run.localDate, status: 'done' }
    const note = `${TICK_NOTE}${cutText(routineName, 40)}`
    const ticked = await ask(backend.from('habit_logs').insert({ ...log, note }))
    let kind: HabitEffect['kind'] = 'kept'
    // The link goes only once the server says that there is no such tick: without it, one that arrived could never be
    // taken back.
    const found = ticked.state === 'ready' || (await isThere(log.id))
    if (found === 'unread') kind = 'failed'
    else if (!found) {
      // Somebody may have ticked it elsewhere in between.
      kind =
        (ticked.state === 'failed' && ticked.why === 'taken' && (await standing(toTick, run.localDate))) || 'failed'
      const cleared = await ask(
        backend
          .from('routine_run_steps')
          .update({ ticked_habit_id: null, ticked_habit_log_id: null })
          .eq('run_id', run.id)
          .eq('step_id', step.id),
      )
      if (cleared.state === 'ready') link = NO_LINK
    }
    habit = { kind, habitId: toTick }
  }

  const { tickedHabitId, tickedHabitLogId } = link
  const steps = { ...run.steps, [step.id]: { ...answer, tickedHabitId, tickedHabitLogId } }
  return { ok: true, run: { ...run, steps }, habit }
}

/** The tick that a step's answer has made as far as the server knows. */
async function storedLink(run: RoutineRunRecord, step: Pick<RoutineStep, 'id'>): Promise<Link | undefined | 'unread'> {
  const answer = backend.from('routine_run_steps').select('ticked_habit_id, ticked_habit_log_id')
  const stored = await ask(answer.eq('run_id', run.id).eq('step_id', step.id).maybeSingle())
  if (stored.state !== 'ready') return 'unread'
  if (!stored.value) return undefined
  return { tickedHabitId: stored.value.ticked_habit_id, tickedHabitLogId: stored.value.ticked_habit_log_id }
}

/** Whether a tick has arrived although its answer got lost. */
async function isThere(logId: string): Promise<boolean | 'unread'> {
  const log = await ask(backend.from('habit_logs').select('id').eq('id', logId).maybeSingle())
  return log.state === 'ready' ? log.value !== null : 'unread'
}

/** What keeps a habit's day from being ticked; null when it is open. */
async function standing(habitId: string, day: string): Promise<'already' | 'set_aside' | 'failed' | null> {
  const log = await ask(
    backend.from('habit_logs').select('status').eq('habit_id', habitId).eq('date', day).maybeSingle(),
  )
  if (log.state !== 'ready') return 'failed'
  if (!log.value) return null
  return log.value.status === 'done' ? 'already' : 'set_aside'
}

/** Only what the step itself wrote. A count or a small version that the person has put there since is theirs. */
const undoTick = (logId: string): Promise<Answer<unknown[]>> =>
  surely(`tick ${logId}`, () =>
    ask(
      backend
        .from('habit_logs')
        .delete()
        .eq('id', logId)
        .eq('status', 'done')
        .like('note', `${TICK_NOTE}%`)
        .select('id'),
    ),
  )
