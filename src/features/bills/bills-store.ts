import { type Answer, ask, failed, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { changed } from '@/core/data/changed'
import { surely } from '@/core/data/last-press'
import { callOnce } from '@/core/data/unanswered'
import { type CircleMember, loadCircleMembers } from '@/features/circles/members/members-store'
import type { Balance, Bill, Part } from './bill-rules'

type PartRow = { user_id: string; share_minor: number; settled_at: string | null }
type BillRow = {
  id: string
  created_by: string | null
  title: string
  currency: string
  total_minor: number
  paid_by: string
  created_at: string
  parts: PartRow[]
}

/** A circle's open bills, the newest first. */
async function loadBills(circleId: string): Promise<Answer<Bill[]>> {
  const answer = await ask(backend.rpc('open_circle_bills', { _circle: circleId }))
  return mapAnswer(answer, (rows) =>
    (rows as unknown as BillRow[]).map((row) => ({
      id: row.id,
      createdBy: row.created_by,
      title: row.title,
      currency: row.currency,
      totalMinor: row.total_minor,
      paidBy: row.paid_by,
      createdAt: row.created_at,
      parts: row.parts.map((part) => ({
        userId: part.user_id,
        shareMinor: part.share_minor,
        isSettled: part.settled_at !== null,
      })),
    })),
  )
}

/** What stands open between oneself and each other one, by currency. */
async function loadBalances(circleId: string): Promise<Answer<Balance[]>> {
  const answer = await ask(backend.rpc('circle_balances', { _circle: circleId }))
  return mapAnswer(answer, (rows) =>
    rows.map((row) => ({
      userId: row.other_user,
      name: row.other_name || 'Someone',
      currency: row.currency,
      netMinor: row.net_minor,
    })),
  )
}

/** Who may be put on a bill: everybody in the circle but those whom one blocks. */
async function loadPickable(circleId: string, uid: string): Promise<Answer<CircleMember[]>> {
  const [members, blocks] = await Promise.all([
    loadCircleMembers(circleId),
    ask(backend.from('blocks').select('blocked_id').eq('blocker_id', uid)),
  ])
  if (!members) return failed('refused')
  return mapAnswer(blocks, (rows) => members.filter(({ id }) => !rows.some((row) => row.blocked_id === id)))
}

/** All that the bills of a circle are shown with. */
export type CircleBills = { bills: Bill[]; balances: Balance[]; members: CircleMember[] }

export async function loadCircleBills(circleId: string, uid: string): Promise<Answer<CircleBills>> {
  const [bills, balances, members] = await Promise.all([
    loadBills(circleId),
    loadBalances(circleId),
    loadPickable(circleId, uid),
  ])
  if (bills.state !== 'ready') return bills
  if (balances.state !== 'ready') return balances
  if (members.state !== 'ready') return members
  return { state: 'ready', value: { bills: bills.value, balances: balances.value, members: members.value } }
}

export type NewBill = {
  /** Made on the phone, and the same at every try. */
  id: string
  circleId: string
  title: string
  currency: string
  totalMinor: number
  paidBy: string
  parts: Pick<Part, 'userId' | 'shareMinor'>[]
}

/**
 * Tells that bills have changed. What the server refuses has changed none, and whoever shows them keeps the bill with the
 * sentence below it.
 */
function told<T>(answer: Answer<T>): Answer<T> {
  if (answer.state === 'ready') changed('circle_bills')
  else if (answer.state === 'failed' && answer.why === 'offline') void tellIfHeard()
  return answer
}

/** A write without an answer may have arrived. Without a connection nobody loads anew, or the bills would leave the screen. */
async function tellIfHeard() {
  const heard = await ask(backend.from('circle_bills').select('id').limit(1))
  if (heard.state === 'ready') changed('circle_bills')
}

export async function createBill(bill: NewBill): Promise<Answer<null>> {
  const words = {
    _circle: bill.circleId,
    _title: bill.title.trim(),
    _currency: bill.currency.toUpperCase(),
    _total_minor: bill.totalMinor,
    _paid_by: bill.paidBy,
    _shares: bill.parts.map(({ userId, shareMinor }) => ({ user: userId, share_minor: shareMinor })),
  }
  const added = await callOnce('circle_bills', bill.id, words, (_id) =>
    ask(backend.rpc('create_circle_bill', { ...words, _id })),
  )
  // Two who have blocked each other can't owe one another: the server says no more than that by an empty answer.
  if (added.state === 'ready' && !added.value) return failed('refused', 'bill:blocked')
  if (added.state === 'ready') changed('circle_bills')
  // The form shows who is there now.
  if (added.state === 'failed' && /bill:(person|payer)/.test(added.message)) changed('circle_members')
  return mapAnswer(added, () => null)
}

const onPart = async (name: 'settle_share' | 'unsettle_share', billId: string, userId: string) =>
  told(await surely(`bill ${billId} ${userId}`, () => ask(backend.rpc(name, { _bill: billId, _user: userId }))))

export const settlePart = (billId: string, userId: string) => onPart('settle_share', billId, userId)
export const reopenPart = (billId: string, userId: string) => onPart('unsettle_share', billId, userId)

export const closeBill = async (billId: string) =>
  told(await surely(`bill ${billId}`, () => ask(backend.rpc('close_bill', { _bill: billId }))))

/** One that is gone already was deleted by an earlier try, or by somebody else. */
export async function deleteBill(billId: string): Promise<Answer<unknown>> {
  const answer = await surely(`bill ${billId}`, () => ask(backend.rpc('delete_bill', { _bill: billId })))
  const isGone = answer.state === 'failed' && answer.message.includes('bill:not_found')
  return told<unknown>(isGone ? { state: 'ready', value: null } : answer)
}
