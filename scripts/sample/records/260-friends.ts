import { randomUUID } from 'node:crypto'
import type { Fill } from '../all-records.ts'
import { dateRows } from '../dating.ts'
import { chance, insertAll, pick } from '../writing.ts'

const FRIENDS = [
  {
    name: 'Sara Malik',
    nickname: 'Saru',
    how_met: 'First day of university, in the wrong lecture hall.',
    met_on: '2014-01-01',
  },
  { name: 'Daniel', how_met: 'Next door, until he moved.', met_on: '2019-01-01' },
  { name: 'Ammi', how_met: null, phone: '+44 20 7946 0018' },
  { name: 'Yusuf Rahman', how_met: 'The running group on Sundays.', met_on: '2022-01-01' },
  { name: 'Grandpa', how_met: null, in_memory: true },
]
const NOTES = [
  'Looking for a new flat, near the park if she can.',
  'Starts the new job in spring. Ask how it went.',
  "Loves figs and can't stand coriander.",
  'We laughed about the trip to the coast again.',
]

/** A small Friends book with what was talked about, and who was part of which day. */
export const fill: Fill = async (me, days) => {
  const owner_id = me.id
  const soon = new Date(Date.now() + 6 * 86_400_000)
  const pages = FRIENDS.map((friend, place) => ({
    id: randomUUID(),
    owner_id,
    nickname: null,
    met_on: null,
    phone: null,
    in_memory: false,
    ...friend,
    met_on_precision: 'met_on' in friend ? 'year' : null,
    // The first one's birthday is always near.
    birthday_day: place === 0 ? soon.getUTCDate() : 3 + place * 5,
    birthday_month: place === 0 ? soon.getUTCMonth() + 1 : 1 + place * 2,
    birthday_remind: place === 0 ? 'day_before' : null,
  }))
  await insertAll(me, 'friend_pages', pages)
  await dateRows(me, 'friend_pages', `timestamptz '${days[0]}T19:00Z'`, 'owner_id')

  const meetings = days.flatMap((local_date) => {
    const page = pages[Math.floor(chance(local_date, 'friend') * 14)]
    return page && !page.in_memory ? [{ owner_id, friend_id: page.id, local_date }] : []
  })
  await insertAll(
    me,
    'friend_mentions',
    meetings.map((meeting) => ({ ...meeting, source: 'diary' })),
  )
  const notes = meetings.map((meeting) => {
    const kind = pick(['talked', 'met', 'note', 'thanks'], meeting.local_date)
    return { ...meeting, kind, body: kind === 'note' ? pick(NOTES, meeting.local_date, 'words') : null }
  })
  await insertAll(me, 'friend_notes', notes)
  await dateRows(me, 'friend_notes', "local_date + interval '18 hours'", 'owner_id')
}
