import type { CircleMember } from '@/features/circles/members/members-store'
import { balanceSentence, canSettle, equalSplit } from './bill-rules'
import { type BillForm, EMPTY_FORM, inFormOrder, readForm } from './form-rules'

test.each([
  [1000, 'abc', [334, 333, 333]],
  [2, 'abc', [1, 1, 0]],
  [0, 'abc', []],
  [1000, '', []],
])('%i among "%s" is %p', (total, people, parts) => {
  const split = equalSplit(total, [...people])
  expect(split.map(({ shareMinor }) => shareMinor)).toEqual(parts)
})

test('whoever paid and whoever owes a part settle it, and nobody their own bill', () => {
  const may = (part: string, viewer: string) => canSettle({ paidBy: 'ann' }, part, viewer)
  expect([may('bob', 'ann'), may('bob', 'bob'), may('bob', 'cat'), may('ann', 'ann'), may('ann', 'bob')]).toEqual([
    ...[true, true],
    ...[false, false, false],
  ])
})

test('a balance says who owes whom', () => {
  const said = (netMinor: number) => balanceSentence({ name: 'Ann', currency: 'USD', netMinor })
  expect([said(1250), said(-1250)]).toEqual(['Ann owes you $12.50', 'You owe Ann $12.50'])
})

const member = (id: string): CircleMember => ({ id, displayName: id, username: id, role: 'member' })
const members = inFormOrder([member('zoe'), member('me'), member('ann')], 'me')
const read = (form: Partial<BillForm>, currency: string | null = 'USD') =>
  readForm({ ...EMPTY_FORM, title: 'Tea', ...form }, { uid: 'me', members, currency })
const custom = (amount: string, typed: Record<string, string>): Partial<BillForm> => ({
  split: 'custom',
  amount,
  typed,
})

test('a bill split equally takes in everybody, and what is left over falls to oneself', () => {
  const parts = (me: number, ann: number, zoe: number) => [
    { userId: 'me', shareMinor: me },
    { userId: 'ann', shareMinor: ann },
    { userId: 'zoe', shareMinor: zoe },
  ]
  const words = { title: 'Tea', currency: 'USD', paidBy: 'me' }
  expect(read({ amount: '10', title: ' Tea ' }).bill).toEqual({
    ...words,
    totalMinor: 1000,
    parts: parts(334, 333, 333),
  })
  expect(read({ amount: '0.02' }).bill).toEqual({ ...words, totalMinor: 2, parts: parts(1, 1, 0) })
  // Somebody who has left since they were chosen neither pays nor shares.
  const left = read({ amount: '10', paidBy: 'gone', picked: ['gone', 'ann'] })
  expect(left.bill).toEqual({ ...words, totalMinor: 1000, parts: [{ userId: 'ann', shareMinor: 1000 }] })
})

test.each<[string, Partial<BillForm>, string | null, string | null]>([
  ['nothing typed', { title: '' }, null, null],
  ['a blank name', { title: '  ', amount: '10' }, null, null],
  ['no number', { amount: 'ten' }, 'Type the amount, like 1200 or 12.50.', null],
  ['far too much', { amount: '9999999999' }, "That's more than one bill can hold.", null],
  ['nobody', { amount: '10', picked: [] }, 'Choose who is splitting it.', null],
  ['the payer alone', { amount: '10', picked: ['me'] }, 'Add at least one other person to split it with.', null],
  ['an odd part', custom('10', { ann: '1.005' }), "One of the amounts isn't a number. Check it.", null],
  ['too little', custom('10', { ann: '4' }), null, '$4 of $10 so far. $6 to go.'],
  ['too much', custom('10', { ann: '4', me: '7.50' }), null, "That's $1.50 more than the bill."],
  ['nothing owed', custom('10', { me: '10' }), 'Add at least one other person to split it with.', 'Adds up to $10.'],
])('%s is no bill yet', (_what, form, hint, sumLine) => {
  expect(read(form)).toMatchObject({ bill: null, hint, sumLine })
})

test('typed parts make a bill once they add up, and a typed nothing is no part', () => {
  const typed = { ann: '٤', zoe: '6,00', me: ' 0.00 ' }
  expect(read(custom('10', typed))).toMatchObject({ hint: null, sumLine: 'Adds up to $10.' })
  expect(read(custom('10', typed)).bill?.parts).toEqual([
    { userId: 'ann', shareMinor: 400 },
    { userId: 'zoe', shareMinor: 600 },
  ])
  expect(read(custom('10', typed), null)).toMatchObject({ hint: 'Choose a currency.', bill: null, sumLine: null })
})
