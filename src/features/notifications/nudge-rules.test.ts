/** @jest-environment ./scripts/jest/changing-clocks.ts */
import { isoDay, shiftDay } from '@/core/days'
import {
  DEFAULT_QUIET,
  deliveryTime,
  inQuietHours,
  type Ledger,
  type NudgeEntry,
  type NudgeKind,
  nextWeekly,
  place,
  readQuietHours,
  type Wish,
} from './nudge-rules'

const TODAY = '2026-03-10'
const at = (time: string, day = TODAY) => new Date(`${day}T${time}`)
const NOW = at('06:00')

const entry = (kind: NudgeKind, own?: true, day = TODAY): NudgeEntry => ({
  kind,
  id: `${kind}-${day}`,
  at: at('18:00', day).toISOString(),
  ...(own ? { own } : {}),
})

test.each([
  ['22:30', DEFAULT_QUIET, '21:30'],
  ['07:15', DEFAULT_QUIET, '08:00'],
  ['21:59', DEFAULT_QUIET, '21:59'],
  ['08:00', DEFAULT_QUIET, '08:00'],
  ['02:00', { on: true, start: 0, end: 6 }, '06:00'],
  ['13:20', { on: true, start: 13, end: 15 }, '12:30'],
  ['23:10', { on: false, start: 22, end: 8 }, '23:10'],
  ['23:10', { on: true, start: 8, end: 8 }, '23:10'],
])('a nudge wanted at %s is delivered outside %j at %s', (wanted, quiet, delivered) => {
  expect(deliveryTime(at(wanted), quiet)).toEqual(at(delivered))
})

// 11 January 2026 is a Sunday.
test.each([
  ['before its hour', 19, '2026-01-11T18:59', '2026-01-11T19:00'],
  ['at its hour', 19, '2026-01-11T19:00', '2026-01-18T19:00'],
  ['while quiet hours hold it back', 8, '2026-01-11T09:00', '2026-01-11T08:00'],
  ['once quiet hours are over', 8, '2026-01-11T10:00', '2026-01-18T08:00'],
  ['while they do after a week that lost an hour', 8, '2026-04-26T08:30', '2026-04-26T08:00'],
  ['after quiet hours brought it forward', 22, '2026-01-11T21:45', '2026-01-18T22:00'],
])('%s, at %i on %s, the next weekly nudge is that of %s', (_when, hour, now, at) => {
  const quiet = { on: true, start: 22, end: 10 }
  expect(nextWeekly(0, hour, quiet, new Date(now))).toEqual(new Date(at))
})

test('on every day of the year a nudge stays on its day and out of the quiet hours', () => {
  const strays: string[] = []
  for (const start of [19, 22, 23, 0]) {
    for (const end of [5, 8, 10]) {
      const quiet = { on: true, start, end }
      for (let day = 1; day <= 365; day++) {
        for (let hour = 0; hour < 24; hour++) {
          const wanted = new Date(2026, 0, day, hour, 20)
          const delivered = deliveryTime(wanted, quiet)
          const fits = isoDay(delivered) === isoDay(wanted) && !inQuietHours(delivered.getHours(), quiet)
          if (!fits) strays.push(`${wanted} from ${start} to ${end}`)
        }
      }
    }
  }
  expect(strays).toEqual([])
})

test.each([
  [
    { start: 25, end: 6 },
    { on: true, start: 22, end: 6 },
  ],
  [
    { on: 0, start: 1, end: 2 },
    { on: true, start: 1, end: 2 },
  ],
  [{ on: false }, { on: false, start: 22, end: 8 }],
  [null, DEFAULT_QUIET],
])('stored quiet hours %j are read as %j', (stored, hours) => expect(readQuietHours(stored)).toEqual(hours))

type Case = [
  name: string,
  list: NudgeEntry[],
  wish: Partial<Wish> & { kind: NudgeKind },
  granted: boolean,
  gone: NudgeKind[],
]

const cases: Case[] = [
  ['an empty day takes it', [], { kind: 'vision' }, true, []],
  ['the same kind is replaced', [entry('money')], { kind: 'money' }, true, ['money']],
  ['another key is another nudge', [entry('todo', true)], { kind: 'todo', key: 'todo:2', own: true }, true, []],
  ['a full day drops a lower one', [entry('review'), entry('money')], { kind: 'evening' }, true, ['money']],
  ['a full day refuses an equal one', [entry('review'), entry('money')], { kind: 'buddy' }, false, []],
  ['own nudges are never dropped', [entry('todo', true), entry('routine', true)], { kind: 'evening' }, false, []],
  ['an own nudge always fits', [entry('todo', true), entry('routine', true)], { kind: 'circle', own: true }, true, []],
  [
    'an own nudge pushes out the first of the lowest',
    [entry('review'), entry('writing')],
    { kind: 'routine', own: true },
    true,
    ['review'],
  ],
  [
    'prayers leave the others their places',
    [entry('prayer', true), entry('prayer', true)],
    { kind: 'evening' },
    true,
    [],
  ],
  ['the evening stands in for writing', [entry('evening')], { kind: 'writing' }, false, []],
  ['the evening takes the place of writing', [entry('writing')], { kind: 'evening' }, true, ['writing']],
]

test.each(cases)('%s', (_name, list, wish, granted, gone) => {
  const placed = place({ [TODAY]: list }, { own: false, at: at('19:00'), ...wish }, NOW)
  expect(placed.granted).toBe(granted)
  expect(list.filter((entry) => !placed.keep.includes(entry)).map(({ kind }) => kind)).toEqual(gone)
})

test('unseen ideas thin out: days 0, 1, 2, 4 and 6 of a week, then none', () => {
  const ledger: Ledger = {}
  const kept = [0, 1, 2, 3, 4, 5, 6].filter((offset) => {
    const day = shiftDay(TODAY, offset)
    const { granted } = place(ledger, { kind: 'writing', own: false, at: at('18:00', day) }, NOW)
    if (granted) ledger[day] = [entry('writing', undefined, day)]
    return granted
  })
  expect(kept).toEqual([0, 1, 2, 4, 6])

  const week = Object.fromEntries(
    [1, 2, 3, 4, 5, 6, 7].map((n) => shiftDay(TODAY, n)).map((day) => [day, [entry('money', undefined, day)]]),
  )
  const later = at('18:00', shiftDay(TODAY, 10))
  expect(place(week, { kind: 'evening', own: false, at: later }, NOW).granted).toBe(false)
  expect(place(week, { kind: 'todo', own: true, at: later }, NOW).granted).toBe(true)
})
