import type { Fill } from '../all-records.ts'
import { dateRows } from '../dating.ts'
import { chance, insertAll, must, pick } from '../writing.ts'

/** Open ones: days from today, or none for any time. */
const OPEN: [title: string, inDays: number | null, time?: string, note?: string][] = [
  ['Call the dentist', 0, '10:00'],
  ['Send Sara the photos from Sunday', 0],
  ['Pick up the parcel before the shop closes', 0, '17:30', 'The blue slip is in the coat pocket.'],
  ['Water the neighbours’ plants', 1, '18:00'],
  ['Return the library books', 1],
  ['Book train tickets for the long weekend', 3, '09:00'],
  ['Car inspection', 9, '08:30'],
  ['Renew the passport', 34, undefined, 'Two photos, the old passport, and the form from the website.'],
  ['Find a better lamp for the desk', null],
  ['Ask Ammi for the lentil soup recipe', null, undefined, 'The one with the lemon.'],
  ['Fix the squeaky kitchen door', null],
  ['Write back to Daniel', -2, '20:00'],
  ['Sort the winter clothes', -5],
  ['Cancel the old gym card', -8],
  ['Print the photos for the hallway', -12],
]
const DONE = [
  'Pay the phone bill',
  'Buy oat milk and bread',
  'Call Ammi',
  'Take the bottles back',
  'Book a haircut',
  'Answer the landlord',
  'Change the sheets',
  'Send the birthday card',
]

/** A list in use: something in each group, and one or two things done on most days. */
export const fill: Fill = async (me, days) => {
  const user_id = me.id
  const today = days.at(-1) ?? ''
  const later = (n: number) => new Date(Date.parse(`${today}T12:00:00Z`) + n * 86_400_000).toISOString().slice(0, 10)
  const [habit] = must(await me.client.from('habits').select('id, name').eq('user_id', user_id).limit(1)) ?? []

  const same = { user_id, note: null, due_date: null, due_time: null, remind: false, link_kind: null, link_id: null }
  const open = OPEN.map(([title, inDays, time = null, note = null]) => ({
    ...same,
    title,
    note,
    due_date: inDays === null ? null : later(inDays),
    due_time: time,
    remind: time !== null,
  }))
  if (habit) {
    const link = { link_kind: 'habit', link_id: habit.id }
    open.push({ ...same, title: habit.name, due_date: later(0), due_time: '21:15', remind: true, ...link } as never)
  }
  await insertAll(me, 'todos', open)

  const done = days.flatMap((day) =>
    [10, 16].flatMap((hour) =>
      chance(day, hour, 'todo') < 0.45
        ? [{ user_id, title: pick(DONE, day, hour), status: 'done', done_on: day, done_at: `${day}T${hour}:20:00Z` }]
        : [],
    ),
  )
  await insertAll(me, 'todos', done)
  await dateRows(me, 'todos', "coalesce(done_at, now()) - interval '3 days'")
}
