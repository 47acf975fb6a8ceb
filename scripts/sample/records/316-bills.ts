/*
 * Enters bills for a circle, splits each among all its members and marks some shares as settled. A
 * bill is created first, as settling and backdating both need the id that comes back.
 */
import { operate } from '../../../backend/testing.ts'
import type { Fill } from '../all-records.ts'
import { must } from '../writing.ts'

/**
 * total is in the currency's smallest unit, so 4800 in EUR is 48.00.
 */
type Line = { title: string; daysAgo: number; currency: string; total: number; payer: string; settled: string[] }

/** "me" is the sample person. */
const BILLS: Line[] = [
  {
    title: 'Tickets for the night walk',
    daysAgo: 24,
    currency: 'EUR',
    total: 4800,
    payer: 'me',
    settled: ['Sara Malik'],
  },
  { title: 'Taxi home in the rain', daysAgo: 9, currency: 'EUR', total: 1850, payer: 'Daniel Okonkwo', settled: [] },
  { title: 'Breakfast after the long round', daysAgo: 2, currency: 'EUR', total: 4130, payer: 'me', settled: [] },
]

/** What the walkers have paid for one another, each bill split equally. */
export const fill: Fill = async (me) => {
  const { supabaseUrl: url } = me.client as unknown as { supabaseUrl: string }
  // The person comes first, as false sorts before true, and is already called "me", so the names
  // in the bills match directly. This order also decides who pays the odd cents.
  const people = await operate<{ id: string; circle: string; name: string }>(
    `select m.user_id as id, c.id as circle, case m.user_id when $1 then 'me' else a.display_name end as name
     from circles c join circle_members m on m.circle_id = c.id join accounts a on a.id = m.user_id
     where c.name = 'Morning crew' and c.id in (select circle_id from circle_members where user_id = $1)
     order by m.user_id <> $1, a.display_name`,
    [me.id],
    url,
  )
  const idOf = (name: string) => people.find((one) => one.name === name)?.id
  for (const { title, daysAgo, currency, total, payer, settled } of BILLS) {
    // The remainder goes to the first ones, one unit each. With four people 4130 leaves 2: two pay
    // 1033 and two 1032, which makes 4130 again.
    const rest = total % people.length
    const bill = must(
      await me.client.rpc('create_circle_bill', {
        _circle: people[0]?.circle,
        _title: title,
        _currency: currency,
        _total_minor: total,
        _paid_by: idOf(payer),
        _shares: people.map(({ id }, at) => ({
          user: id,
          share_minor: Math.floor(total / people.length) + (at < rest ? 1 : 0),
        })),
      }),
    )
    for (const name of settled) must(await me.client.rpc('settle_share', { _bill: bill, _user: idOf(name) }))
    // The bill was created without a date, so its age is set afterwards.
    await operate(
      'update circle_bills set created_at = now() - make_interval(days => $2) where id = $1',
      [bill, daysAgo],
      url,
    )
  }
}
