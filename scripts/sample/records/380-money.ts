import type { Fill } from '../all-records.ts'
import { dateRows, shiftDay } from '../dating.ts'
import { chance, insertAll, must, pick } from '../writing.ts'

/** What a usual day may hold: a category, how likely it is, the prices that come back, and notes. */
const USUAL: [category: string, chance: number, prices: number[], notes: (string | null)[]][] = [
  ['coffee', 0.55, [320, 320, 450], [null]],
  ['food', 0.4, [1250, 1480, 2600, 890], [null, 'Lunch with Sara', null, 'Noodles on the way home']],
  ['groceries', 0.42, [2340, 1875, 4120, 960], [null, null, 'Market', 'For the soup']],
  ['transport', 0.3, [290, 290, 580], [null]],
  ['health', 0.06, [1190, 640], ['Pharmacy', null]],
  ['shopping', 0.08, [3990, 1499, 6450], ['Socks and a scarf', null, 'A lamp for the desk']],
  ['fun', 0.12, [1100, 1400, 2400], ['Cinema', null, 'Bouldering']],
  ['gifts', 0.05, [2500, 1800], ['Flowers for Ammi', 'Birthday card and a book']],
]
const TRIP: [category: string, price: number, note: string][] = [
  ['food', 1350, 'Fish and chips by the sea'],
  ['transport', 680, 'Bus to the pier'],
  ['gifts', 1200, 'Postcards'],
]
const PAID_WITH = ['card', 'card', 'cash', null]

/** A day's number within its month. */
const dateOf = (day: string) => Number(day.slice(8))

/** Months of spending in two currencies, what repeats, what friends owe, and a savings committee. */
export const fill: Fill = async (me, days) => {
  const user_id = me.id
  const first = days[0] ?? ''
  const today = days.at(-1) ?? ''
  await insertAll(me, 'money_prefs', [{ user_id, currency: 'EUR', money_in: true }])

  const insertBack = async (table: string, rows: object[]): Promise<string[]> =>
    must(await me.client.from(table).insert(rows).select('id'))?.map(({ id }) => id) ?? []
  const [coffee] = await insertBack('money_categories', [{ user_id, name: 'Coffee', emoji: '☕' }])
  await insertAll(me, 'money_categories', [
    { user_id, name: 'Swimming', emoji: '🏊' },
    { user_id, name: 'Old flat', emoji: '🏷️', archived_at: `${first}T10:00:00Z` },
  ])
  const keyOf = (category: string) => (category === 'coffee' ? (coffee ?? 'other') : category)

  const entry = (day: string, category: string, amount_minor: number, more: object = {}) => ({
    user_id,
    local_date: day,
    kind: 'spent',
    amount_minor,
    currency: 'EUR',
    category: keyOf(category),
    note: null as string | null,
    paid_with: null as string | null,
    recurring_id: null as string | null,
    ...more,
  })

  // The rent was paid each month. The swimming lesson fell due today and waits, as the phone bill does from two days ago.
  const phoneDay = shiftDay(today, -2)
  const rule = { user_id, currency: 'EUR', every: 'month', weekday: null, starts_on: first }
  const weekday = new Date(`${today}T12:00Z`).getUTCDay()
  const [rent, phone, lesson] = await insertBack('money_recurring', [
    { ...rule, amount_minor: 74000, category: 'home', note: 'Rent', day_of_month: 1 },
    { ...rule, amount_minor: 1999, category: 'bills', note: 'Phone', day_of_month: dateOf(phoneDay) },
    {
      ...rule,
      amount_minor: 1250,
      category: 'fun',
      note: 'Swimming lesson',
      every: 'week',
      day_of_month: null,
      weekday,
    },
  ])
  const due = days.flatMap((day) => [
    ...(dateOf(day) === 1 ? [entry(day, 'home', 74000, { note: 'Rent', paid_with: 'bank', recurring_id: rent })] : []),
    ...(dateOf(day) === dateOf(phoneDay) && day < phoneDay
      ? [entry(day, 'bills', 1999, { note: 'Phone', paid_with: 'bank', recurring_id: phone })]
      : []),
    ...(new Date(`${day}T12:00Z`).getUTCDay() === weekday && day < today
      ? [entry(day, 'fun', 1250, { note: 'Swimming lesson', recurring_id: lesson })]
      : []),
    ...(dateOf(day) === 28 ? [entry(day, 'other', 248000, { kind: 'received', note: 'Salary' })] : []),
  ])

  const spent = days.flatMap((day) =>
    USUAL.flatMap(([category, likely, prices, notes]) =>
      chance(day, category, 'spent') < likely
        ? [
            entry(day, category, pick(prices, day, category), {
              note: pick(notes, day, category, 'note'),
              paid_with: pick(PAID_WITH, day, category, 'with'),
            }),
          ]
        : [],
    ),
  )
  const tripDay = shiftDay(today, -9)
  const trip = TRIP.map(([category, price, note]) => entry(tripDay, category, price, { currency: 'GBP', note }))
  await insertAll(me, 'money_entries', [...due, ...spent, ...trip])
  await dateRows(
    me,
    'money_entries',
    "(local_date::text || ' 12:00')::timestamptz + (created_at - date_trunc('hour', created_at))",
  )

  const owed = { user_id, currency: 'EUR', note: null as string | null, settled_on: null as string | null }
  await insertAll(me, 'money_owe', [
    { ...owed, person: 'Daniel', direction: 'lent', amount_minor: 4500, note: 'Concert ticket', local_date: tripDay },
    { ...owed, person: 'Sara', direction: 'borrowed', amount_minor: 1800, local_date: shiftDay(today, -3) },
    { ...owed, person: 'Daniel', direction: 'lent', amount_minor: 1200, currency: 'GBP', local_date: tripDay },
    { ...owed, person: 'Mina', direction: 'lent', amount_minor: 2500, local_date: first, settled_on: tripDay },
  ])

  const starts_on = shiftDay(today, -75)
  const [committee] = await insertBack('money_committees', [
    {
      user_id,
      name: 'Office committee',
      contribution_minor: 10000,
      currency: 'EUR',
      members: 8,
      every: 'month',
      starts_on,
      my_turn: 5,
      note: 'Rana keeps the list.',
    },
  ])
  await insertAll(
    me,
    'money_committee_paid',
    [1, 2].map((period) => ({
      user_id,
      committee_id: committee,
      period,
      paid_on: shiftDay(starts_on, (period - 1) * 31),
    })),
  )
}
