/*
 * Checks the rules of the day page without a server or a screen: which day is shown, how waiting
 * entries join those of the server, and which mood and question follow. Small builders make rows
 * and outbox items around one fixed day, which stands for today in the first test.
 */
import type { OutboxItem } from '@/core/data/outbox'
import { shiftDay } from '@/core/days'
import type { CheckinRow } from '@/features/moods/checkin-store'
import { allCheckins, askedDay, dayFamily, dayPrompt, waitingPage } from './day-rules'

const DAY = '2026-03-05'

// 30 February has the form of a date but isn't in the calendar, and the last case is tomorrow.
// Both fall back to today, like no date at all.
test.each([
  [undefined, DAY],
  ['2026-03-04', '2026-03-04'],
  ['2026-02-30', DAY],
  ['yesterday', DAY],
  [shiftDay(DAY, 1), DAY],
])('asked for %s, the day page shows %s', (asked, shown) => {
  expect(askedDay(asked, DAY)).toBe(shown)
})

/**
 * Without a zone the text is read as local time, so the entries fall on the same local day
 * wherever the tests run.
 */
const at = (time: string) => new Date(`${DAY}T${time}`).toISOString()
const checkin = (id: string, time: string, mood: string, energy: 1 | 3 | null = null): CheckinRow => ({
  id,
  at: at(time),
  local_date: DAY,
  mood,
  energy,
  tags: [],
  note: null,
  source: 'today',
})
const queued = (kind: string, key: string, data: object, held = false): OutboxItem => ({
  id: key,
  kind,
  key,
  queuedAt: at('12:00'),
  tries: 0,
  held,
  data,
})
const input = { mood: 'down', energy: null, tags: [], note: '', source: 'today' }

test('what waits on the phone stands among what the server has, once', () => {
  // `d` belongs to the day before and must drop out. `c` is also among the server's rows below, so
  // it must appear once and still count as waiting.
  const outbox = [
    queued('checkin', 'b', { id: 'b', at: at('09:30'), input }),
    queued('checkin', 'c', { id: 'c', at: at('18:00'), input }),
    queued('checkin', 'd', { id: 'd', at: new Date(`${shiftDay(DAY, -1)}T10:00`).toISOString(), input }),
  ]
  const rows = [checkin('a', '08:00', 'calm'), checkin('c', '18:00', 'down')]
  // `e` is only in the list of what was unread, not in the outbox: it has been sent, but the rows
  // were read too early to hold it. So it is waiting, but not `willSync`.
  const all = allCheckins(rows, [...outbox, queued('checkin', 'e', { id: 'e', at: at('19:00'), input })], outbox, DAY)
  expect(all.map(({ id, waiting, willSync }) => [id, waiting, willSync])).toEqual([
    ['a', false, false],
    ['b', true, true],
    ['c', true, true],
    // Sent a moment ago.
    ['e', true, false],
  ])
})

test('a page that waits is shown for its own day, unless a choice about it is open', () => {
  const page = { content: '<p>New</p>', mood: 'calm' }
  expect(waitingPage([queued('diary_page', DAY, { page })], DAY)).toEqual(page)
  expect(waitingPage([queued('diary_page', DAY, { page }, true)], DAY)).toBeNull()
  expect(waitingPage([queued('diary_page', shiftDay(DAY, 1), { page })], DAY)).toBeNull()
})

test("the page's mood colours the day, else the latest check-in's, and the question follows", () => {
  // In order of time, as `dayFamily` takes the last one for the latest. Its energy of 3 is used
  // even where the page gives the mood.
  const felt = [checkin('a', '08:00', 'calm'), checkin('b', '20:00', 'down', 3)]
  expect(dayFamily({ content: '', mood: 'happy' }, felt)).toBe('pleasant_high')
  expect(dayFamily({ content: '', mood: null }, felt)).toBe('unpleasant_high')
  expect(dayFamily(null, [])).toBeNull()
  // Without a time the day is asked about as at 20:00. The same family gets another question at
  // 08:00, further down.
  expect(dayPrompt(null, DAY, null)).toBe('What took courage today?')
  expect(dayPrompt('pleasant_high', DAY, null)).toBe('How do you want tomorrow to start?')
  expect(dayPrompt('pleasant_high', DAY, new Date(`${DAY}T08:00`))).toBe(
    'What will you start while you feel like this?',
  )
})
