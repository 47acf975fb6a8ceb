import { randomUUID } from 'node:crypto'
import { operate } from '../../../backend/testing.ts'
import type { Fill } from '../all-records.ts'
import { chance, must } from '../writing.ts'

const NOTES = ['The long way by the river.', 'With the dog, who wanted more.', null, null, null]

/** A challenge of the first circle in its second week, and one for oneself. */
export const fill: Fill = async (me, days) => {
  const { supabaseUrl: url } = me.client as unknown as { supabaseUrl: string }
  const today = days.at(-1) ?? ''
  const from = days.slice(-12)
  const { id: circle_id } = must(await me.client.from('circles').select('id').eq('name', 'Morning crew').single()) as {
    id: string
  }
  const [walk, write] = [randomUUID(), randomUUID()]
  const lasts = {
    created_by: me.id,
    starts_on: from[0],
    ends_on: new Date(Date.parse(from[0] ?? '') + 29 * 86_400_000).toISOString().slice(0, 10),
  }
  const rows: object[] = [
    { ...lasts, id: walk, circle_id, title: 'Walk 300 km together', kind: 'amount', unit: 'km', target: 300 },
    { ...lasts, id: write, circle_id: null, title: 'Write 20 of 30 days', kind: 'days', unit: null, target: 20 },
  ]
  for (const row of rows) must(await me.client.from('challenges').insert(row))

  await operate(
    `insert into challenge_members (challenge_id, user_id) select $1, user_id from circle_members where circle_id = $2
     on conflict do nothing`,
    [walk, circle_id],
    url,
  )
  const members = await operate<{ id: string; place: number }>(
    `select user_id as id, (row_number() over (order by joined_at, user_id) - 1)::int as place from circle_members where circle_id = $1`,
    [circle_id],
    url,
  )
  const logs = from.flatMap((day) => [
    ...members
      .filter(({ id, place }) => (day === today ? id !== me.id && place % 2 === 1 : chance(day, place, 'walk') > 0.3))
      .map(({ id, place }) => ({
        challenge: walk,
        who: id,
        day,
        amount: Math.round((1 + chance(day, place) * 6) * 10) / 10,
        note: id === me.id ? NOTES[Math.floor(chance(day, 'note') * NOTES.length)] : null,
      })),
    ...(day !== today && chance(day, 'write') > 0.25
      ? [{ challenge: write, who: me.id, day, amount: 1, note: null }]
      : []),
  ])
  await operate(
    `insert into challenge_logs (challenge_id, user_id, local_date, amount, note, created_at, updated_at)
     select challenge, who, day, amount, note, at, at from (
       select *, least(now(), day + make_interval(mins => 1020 + abs(hashtext(who::text || day)) % 200)) as at
       from json_to_recordset($1) l (challenge uuid, who uuid, day date, amount numeric, note text)
     ) dated`,
    [JSON.stringify(logs)],
    url,
  )
}
