import type { Answer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { inTurnOf } from '@/core/data/one-at-a-time'
import { addOnce, deleteOne } from '@/core/data/writes'
import { isoDay } from '@/core/days'
import { forgetDayCopies } from './day-copies'
import { byDate, emptyNumbers, loadDayNumbers } from './day-numbers-store'
import { type Loaded, load } from './tool-writes'

export type WaterLog = { id: string; ml: number; local_date: string; created_at: string }

/** A day's glasses, oldest first. */
export async function loadWater(uid: string, day: string): Promise<{ logs: WaterLog[] } & Loaded> {
  const { data, ...state } = await load(() =>
    backend
      .from('water_logs')
      .select('id, ml, local_date, created_at')
      .eq('user_id', uid)
      .eq('local_date', day)
      .order('created_at'),
  )
  return { logs: data ?? [], ...state }
}

/** How much was drunk on each day that has a glass. */
export async function loadWaterDays(
  uid: string,
  from: string,
  to: string,
): Promise<{ byDate: Map<string, number> } & Loaded> {
  const summed = await load(() => backend.rpc('water_by_day', { _from: from, _to: to }))
  const glasses = () =>
    backend.from('water_logs').select('local_date, ml').eq('user_id', uid).gte('local_date', from).lte('local_date', to)
  // An older server adds nothing up.
  const { data, ...state } = summed.available ? summed : await load(glasses)
  const days = new Map<string, number>()
  for (const { local_date, ml } of data ?? []) days.set(local_date, (days.get(local_date) ?? 0) + ml)
  return { byDate: days, ...state }
}

/** The diary's numbers; of days for which it has no water, what was drunk by the glass. */
export async function loadNumbersAndGlasses(uid: string, from: string, to: string) {
  const [numbers, water] = await Promise.all([loadDayNumbers(uid, from, to), loadWaterDays(uid, from, to)])
  const noted = byDate(numbers.rows)
  for (const [date, ml] of water.byDate) {
    const day = noted.get(date) ?? emptyNumbers(date)
    if (day.water_litres === null && ml > 0) noted.set(date, { ...day, water_litres: Math.round(ml / 100) / 10 })
  }
  const error = numbers.error ?? (water.failed ? { code: '', message: 'The glasses could not be read' } : null)
  return { rows: [...noted.values()], error }
}

/** Adds a glass to a day, and answers the id under which it stands. */
export function addWater(uid: string, ml: number, id: string, at = new Date()): Promise<Answer<{ id: string }>> {
  const glass = { id, user_id: uid, local_date: isoDay(at), ml: Math.round(ml) }
  return inTurnOf(`glass ${id}`, () => addOnce('water_logs', glass, { back: ['id'] }))
}

/** Of a day, also from the one that the phone shows offline. A glass that is still being saved is there only after that. */
export async function removeWater(uid: string, id: string, day: string): Promise<Answer<boolean>> {
  const gone = await inTurnOf(`glass ${id}`, () => deleteOne('water_logs', id))
  if (gone.state === 'ready') await forgetDayCopies(uid, day)
  return gone
}
