import { backend } from '@/core/data/backend'
import { isMissing } from '@/core/data/missing'
import { uuidv4 } from '@/core/ids'
import type { MetricKey } from './health-rules'
import { attempt, hasStoppedCopies, type Problem, STORED } from './metrics-store'
import { phoneId } from './phone-id'

/** A number of the phone's health records that isn't among the stored ones yet, or differs from this phone's own there. */
export type Copy = {
  date: string
  metric: MetricKey
  value: number
  /** When it was measured, in milliseconds; null for now. */
  at: number | null
}

const table = () => backend.from('health_metrics')

/** Saves the phone's numbers in one write, over its own earlier ones and over no other phone's. */
export const saveCopies = (uid: string, copies: readonly Copy[]): Promise<Problem> =>
  attempt(
    `copies of ${uid}`,
    async () => {
      if (hasStoppedCopies(uid)) return { error: null }
      const phone_id = await phoneId(uid)
      const rows = copies.map(({ at, ...copy }) => ({
        ...rowOf(uid, copy),
        phone_id,
        measured_at: new Date(at ?? Date.now()).toISOString(),
      }))
      const saved = await table().upsert(rows, { onConflict: 'user_id,date,metric_type,phone_id' })
      return isMissing(saved.error) ? saveOverNewest(uid, copies) : saved
    },
    'Could not save.',
  )

const rowOf = (uid: string, { date, metric, value }: Omit<Copy, 'at'>) => {
  const { type, unit, store } = STORED[metric]
  return { user_id: uid, date, metric_type: type, value: store(value), unit, source: 'health_connect' }
}

/** An older server knows no phones, and has one copy a day. */
async function saveOverNewest(uid: string, copies: readonly Copy[]) {
  const { data, error } = await table()
    .select('id, date, metric_type')
    .eq('user_id', uid)
    .in('date', [...new Set(copies.map(({ date }) => date))])
    .eq('source', 'health_connect')
    .order('created_at', { ascending: false })
  if (error) return { error }
  const rows = copies.map((copy) => {
    const row = rowOf(uid, copy)
    const newest = data.find(({ date, metric_type }) => date === row.date && metric_type === row.metric_type)
    return { id: newest?.id ?? uuidv4(), ...row }
  })
  return table().upsert(rows)
}
