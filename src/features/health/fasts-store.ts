import { backend } from '@/core/data/backend'
import { isoDay } from '@/core/days'
import { FAST_AUTO_END_MIN, FAST_MAX_H, FAST_MIN_H } from './tool-rules'
import { change, type Loaded, load, removeOfDay, type Sentence, save } from './tool-writes'

export const FAST_RUNNING = 'A fast is already running.'
export const BAD_TARGET = 'A target between 12 and 24 hours, or none.'

export type Fast = {
  id: string
  started_at: string
  ended_at: string | null
  local_date: string | null
  target_min: number | null
  note: string | null
}

/** The running fast and the past ones, newest first. */
export async function loadFasts(uid: string, limit = 20): Promise<{ open: Fast | null; past: Fast[] } & Loaded> {
  const { data, ...state } = await load(() =>
    backend
      .from('fasts')
      .select('id, started_at, ended_at, local_date, target_min, note')
      .eq('user_id', uid)
      .order('started_at', { ascending: false })
      .limit(limit),
  )
  const fasts = data ?? []
  return {
    open: fasts.find((fast) => !fast.ended_at) ?? null,
    past: fasts.filter((fast) => fast.ended_at),
    ...state,
  }
}

export async function startFast(uid: string, targetMin: number | null, at = new Date()): Promise<Sentence> {
  if (targetMin !== null && !(targetMin >= FAST_MIN_H * 60 && targetMin <= FAST_MAX_H * 60)) {
    return BAD_TARGET
  }
  const fast = { user_id: uid, started_at: at.toISOString(), target_min: targetMin }
  return save('start fast', () => backend.from('fasts').insert(fast), FAST_RUNNING)
}

export const endFast = (id: string, at = new Date()): Promise<Sentence> =>
  change(
    'end fast',
    () =>
      backend
        .from('fasts')
        .update({ ended_at: at.toISOString(), local_date: isoDay(at) })
        .eq('id', id)
        .is('ended_at', null)
        .select('id'),
    'That fast had already ended.',
  )

/** Ends a fast that was left running, as of its longest length. True when it ended now. */
export async function closeLongFast(fast: Pick<Fast, 'id' | 'started_at'>, nowMs = Date.now()): Promise<boolean> {
  const end = Date.parse(fast.started_at) + FAST_AUTO_END_MIN * 60_000
  return nowMs >= end && (await endFast(fast.id, new Date(end))) === null
}

export const removeFast = (id: string): Promise<Sentence> => removeOfDay('fasts', id)
