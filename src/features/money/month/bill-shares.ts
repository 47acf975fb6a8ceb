import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'

/** One's own part of a bill that a circle keeps. */
export type BillShare = {
  billId: string
  circleId: string
  circleName: string
  title: string
  localDate: string
  shareMinor: number
  currency: string
  paidByMe: boolean
  settled: boolean
}

/** The bills of circles come to a server by themselves: one without them is "missing". */
export async function loadBillShares(from: string, to: string): Promise<Answer<BillShare[]>> {
  const rows = await ask(backend.rpc('my_circle_bill_shares', { _from: from, _to: to }))
  return mapAnswer(rows, (found) =>
    found.map((row) => ({
      billId: row.bill_id,
      circleId: row.circle_id,
      circleName: row.circle_name ?? '',
      title: row.title,
      localDate: row.bill_date,
      shareMinor: row.share_minor,
      currency: row.currency,
      paidByMe: row.paid_by_me,
      settled: row.settled_at !== null,
    })),
  )
}
