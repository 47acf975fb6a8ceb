import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { isMissingSchema } from '@/core/data/missing-circles'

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

type Row = {
  bill_id: string
  circle_id: string
  circle_name: string | null
  title: string | null
  bill_date: string
  share_minor: number | string | null
  currency: string
  paid_by_me: boolean
  settled_at: string | null
}

/** The bills of circles come to a server by themselves: one without them is "missing". */
export async function loadBillShares(from: string, to: string): Promise<Answer<BillShare[]>> {
  const shares = backend.rpc('my_circle_bill_shares' as never, { _from: from, _to: to } as never)
  const rows = await ask<Row[] | null>(shares as never, isMissingSchema)
  return mapAnswer(rows, (found) =>
    (found ?? []).map((row) => ({
      billId: row.bill_id,
      circleId: row.circle_id,
      circleName: row.circle_name ?? '',
      title: row.title ?? '',
      localDate: row.bill_date,
      shareMinor: Number(row.share_minor) || 0,
      currency: row.currency,
      paidByMe: row.paid_by_me,
      settled: row.settled_at !== null,
    })),
  )
}
