import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { surely } from '@/core/data/last-press'
import { isMissingSchema } from '@/core/data/missing-growth'
import type { Database } from '@/core/data/schema.gen'
import { addOnce, deleteOne, rowName, updateOne } from '@/core/data/writes'
import { nameOf } from '../name-of'
import type { Committee } from './committee-rules'

const COLUMNS = ['id', 'name', 'contribution_minor', 'currency', 'members', 'every', 'starts_on', 'my_turn'] as const

type Row = Pick<Database['public']['Tables']['money_committees']['Row'], (typeof COLUMNS)[number]>

const toCommittee = (row: Row, periods: number[] = []): Committee => ({
  id: row.id,
  name: row.name,
  contributionMinor: row.contribution_minor,
  currency: row.currency,
  members: row.members,
  every: row.every === 'week' ? 'week' : 'month',
  startsOn: row.starts_on,
  myTurn: row.my_turn,
  paid: periods.filter((period) => period <= row.members).sort((a, b) => a - b),
})

/** Those that weren't ended, the oldest first, with the turns that were paid. */
export async function loadCommittees(uid: string): Promise<Answer<Committee[]>> {
  type WithPaid = Row & { money_committee_paid: { period: number }[] }
  const rows = await ask<WithPaid[]>(
    backend
      .from('money_committees')
      .select(`${COLUMNS.join()}, money_committee_paid(period)`)
      .eq('user_id', uid)
      .is('ended_at', null)
      .order('created_at')
      .limit(200)
      .overrideTypes<WithPaid[], { merge: false }>(),
    isMissingSchema,
  )
  return mapAnswer(rows, (found) =>
    found.map((row) =>
      toCommittee(
        row,
        row.money_committee_paid.map(({ period }) => period),
      ),
    ),
  )
}

export type CommitteeWords = Omit<Committee, 'id' | 'paid'>

/** Adds a committee with the id that was made for its form. While nobody has seen it stored, newer words are the same one's. */
export async function addCommittee(uid: string, id: string, words: CommitteeWords): Promise<Answer<Committee>> {
  const row = {
    id,
    user_id: uid,
    name: nameOf(words.name),
    contribution_minor: words.contributionMinor,
    currency: words.currency,
    members: words.members,
    every: words.every,
    starts_on: words.startsOn,
    my_turn: words.myTurn,
  }
  const added = await addOnce('money_committees', row, { back: COLUMNS, isMissing: isMissingSchema })
  return mapAnswer(added, (stored) => toCommittee(stored))
}

/** Marks a turn as paid on a day; null takes the mark back. */
export function setTurnPaid(
  uid: string,
  committeeId: string,
  period: number,
  paidOn: string | null,
): Promise<Answer<unknown>> {
  const turn = { user_id: uid, committee_id: committeeId, period }
  if (paidOn === null) return deleteOne('money_committee_paid', turn)
  const paid = { ...turn, paid_on: paidOn }
  return surely(rowName('money_committee_paid', turn), () =>
    ask(backend.from('money_committee_paid').upsert(paid, { onConflict: 'user_id,committee_id,period' })),
  )
}

/** It leaves the list for good. Its paid turns stay in the copy of one's data. */
export const endCommittee = (id: string): Promise<Answer<unknown>> =>
  updateOne('money_committees', id, { ended_at: new Date().toISOString() })
