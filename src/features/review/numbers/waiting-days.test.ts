import type { PatternDay } from './pattern-rules'
import { withWaiting } from './waiting-days'

const TODAY = '2026-03-15'
const item = (kind: string, key: string, data: object) => ({
  id: key,
  kind,
  key,
  queuedAt: '',
  tries: 0,
  held: false,
  data,
})
const mood = (id: string, day: string, said: string) =>
  item('checkin', id, {
    id,
    at: `${day}T10:00:00.000Z`,
    day,
    input: { mood: said, energy: null, tags: ['Work'], note: '' },
  })
const page = (day: string, said: string | null, numbers: object = {}) =>
  item('diary_page', day, { page: { content: '', mood: said }, numbers })

test('pages and moods that wait on this phone count among the days that it kept', () => {
  const known: PatternDay = {
    date: '2026-03-14',
    hasPage: false,
    checkins: 1,
    score: 4,
    sleepHrs: 7,
    waterLitres: null,
    friendsHrs: null,
    chillScreenHrs: null,
    tags: [],
  }
  const outbox = [
    page('2026-03-14', null, { sleep_hrs: null, water_litres: 2 }),
    mood('a', '2026-03-14', 'tired'),
    mood('b', TODAY, 'overwhelmed'),
    mood('c', TODAY, 'loved'),
  ]
  const shown = withWaiting({ days: [known], heavyOn: null }, outbox, TODAY)
  expect(shown).toMatchObject({
    heavyOn: TODAY,
    days: [
      { ...known, hasPage: true, checkins: 2, waterLitres: 2, tags: ['Work'] },
      { date: TODAY, hasPage: false, checkins: 2, score: 3 },
    ],
  })
  expect(withWaiting({ days: [known], heavyOn: null }, [], TODAY)).toEqual({ days: [known], heavyOn: null })
})
