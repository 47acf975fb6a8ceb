import { isoDay, shiftDay } from '@/core/days'
import { emptyNumbers } from './day-numbers-store'
import type { HcSleepSession } from './health-connect'
import { type LogRow, loggedByDay, measuredNight, type NightFacts, nightOf, pageNight } from './night-rules'
import { NOTHING_LIVE, nightOn } from './series/day-values'
import { placed, timesOf } from './zone-rules'

const DAY = '2026-03-05'

/** "23:00 to 07:00" of the night that ends on a day; what ends later than it begins is of the day itself. */
function spanOf(words: string, later = 0): { start: number; end: number } {
  const [from = '', to = ''] = words.split(' to ')
  const at = (time: string, days: number) => {
    const [hour, minute] = time.split(':').map(Number)
    return new Date(2026, 2, 5 + later + days, hour, minute).getTime()
  }
  return { start: at(from, from > to ? -1 : 0), end: at(to, 0) }
}

function entry(words: string, isTyped = false, later = 0): LogRow {
  const { start, end } = spanOf(words, later)
  // Nobody taps on the whole minute.
  const iso = (time: number) => new Date(time + (isTyped ? 0 : 2000)).toISOString()
  const local_date = isoDay(new Date(end))
  return {
    id: `${words}${isTyped}`,
    local_date,
    bed_at: iso(start),
    wake_at: iso(end),
    quality: null,
    is_typed: isTyped,
  }
}

const session = (words: string, later = 0): HcSleepSession => {
  const span = spanOf(words, later)
  return { ...placed(span, []), date: isoDay(new Date(span.end)) }
}

type Known = {
  number?: number
  typed?: string[]
  tapped?: string[]
  watch?: string[]
  copy?: number
  diary?: number
  page?: string
}

function pageTimes(words = '') {
  const [sleep_at = null, wake_at = null] = words ? words.split(' to ') : []
  return { sleep_at, wake_at }
}

function factsOf({ number, typed = [], tapped = [], watch, copy, diary, page }: Known): NightFacts {
  const rows = [...typed.map((words) => entry(words, true)), ...tapped.map((words) => entry(words))]
  return {
    typed: number,
    logged: loggedByDay(rows, []).get(DAY),
    measured: watch
      ? measuredNight(
          watch.map((words) => session(words)),
          DAY,
        )
      : copy
        ? { minutes: copy, span: null, naps: [] }
        : null,
    diary: pageNight({ ...emptyNumbers(DAY), sleep_hrs: diary ? diary / 60 : null, ...pageTimes(page) }),
  }
}

/** "450 log 23:30 to 07:00, nap 14:00 to 14:40" */
function told(known: Known): string {
  const { minutes, source, span, naps } = nightOf(factsOf(known))
  return [`${minutes} ${source}${span ? ` ${timesOf(span)}` : ''}`, ...naps.map((nap) => `nap ${timesOf(nap)}`)].join(
    ', ',
  )
}

const NIGHT = '23:30 to 07:00'
const NAP = '14:00 to 14:40'

const cases: [name: string, known: Known, night: string][] = [
  ['nobody knows', {}, 'null null'],
  ['the diary alone', { diary: 390 }, '390 diary'],
  ['with its times', { diary: 390, page: '23:30 to 06:15:00' }, '390 diary 23:30 to 06:15'],
  ['which say no half of the day', { diary: 480, page: '11:30 to 07:30' }, '480 diary 23:30 to 07:30'],
  ['a watch before the diary', { watch: [NIGHT], diary: 300 }, '450 health_connect 23:30 to 07:00'],
  ["another phone's watch", { copy: 450 }, '450 health_connect'],
  ['the log before the watch', { tapped: ['23:00 to 06:00'], watch: [NIGHT] }, '420 log 23:00 to 06:00'],
  [
    'a typed number has the times of the logged night',
    { number: 400, tapped: [NIGHT, NAP], watch: ['22:00 to 06:00'] },
    '400 manual 23:30 to 07:00, nap 14:00 to 14:40',
  ],
  ['and never those of a nap', { number: 480, typed: [NAP] }, '480 manual, nap 14:00 to 14:40'],
  ['however little was typed', { number: 60, tapped: [NAP] }, `60 manual, nap ${NAP}`],
  ['nor of a watch, which it corrects', { number: 480, watch: [NIGHT] }, '480 manual'],
  ['a nap beside a logged night', { typed: [NIGHT], tapped: [NAP] }, `450 log ${NIGHT}, nap ${NAP}`],
  ['a tapped nap beside a watch', { watch: [NIGHT], tapped: [NAP] }, `450 health_connect ${NIGHT}, nap ${NAP}`],
  ['a tapped nap beside the diary', { diary: 480, tapped: [NAP] }, `480 diary, nap ${NAP}`],
  ['a watch that was worn for a nap', { watch: [NAP], diary: 480 }, `480 diary, nap ${NAP}`],
  ['the same beside the log', { watch: [NAP], typed: [NIGHT] }, `450 log ${NIGHT}, nap ${NAP}`],
  ['a watch that was taken off at midnight', { watch: ['23:00 to 00:00'], diary: 480 }, '480 diary'],
  ['a nap is all there is', { tapped: [NAP] }, `40 log ${NAP}`],
  ['a night in two pieces', { tapped: ['22:30 to 02:00', '04:00 to 07:00'] }, '390 log 22:30 to 07:00'],
  [
    'who gets up to eat and to pray before dawn',
    { tapped: ['22:30 to 04:00', '04:40 to 05:10', '05:45 to 07:30'] },
    '465 log 22:30 to 07:30',
  ],
  ['with a fast to begin', { tapped: ['22:30 to 04:00', '05:30 to 07:30'] }, '450 log 22:30 to 07:30'],
  ['who was woken soon', { tapped: ['00:10 to 01:10', '01:40 to 07:00'] }, '380 log 00:10 to 07:00'],
  ['two sleeps between shifts', { typed: ['08:00 to 12:00', '17:00 to 19:00'] }, '360 log 08:00 to 19:00'],
  [
    'one that is shorter than half',
    { typed: ['08:00 to 12:00', '17:00 to 18:59'] },
    '240 log 08:00 to 12:00, nap 17:00 to 18:59',
  ],
  ['whoever lay awake', { watch: [NIGHT], typed: ['04:00 to 07:00'] }, '180 log 04:00 to 07:00'],
  [
    'whoever taps as little, during the night',
    { watch: [NIGHT], tapped: ['04:00 to 07:00'] },
    `450 health_connect ${NIGHT}`,
  ],
  ['the same on a second phone', { tapped: [NIGHT, '04:30 to 07:02'] }, `450 log ${NIGHT}`],
  [
    'who taps as little after it was napping',
    { watch: [NIGHT], tapped: ['08:00 to 11:00'] },
    `450 health_connect ${NIGHT}, nap 08:00 to 11:00`,
  ],
  ['a typed nap', { watch: [NIGHT], typed: ['12:00 to 13:00'] }, `450 health_connect ${NIGHT}, nap 12:00 to 13:00`],
  [
    'who falls asleep on the sofa and types it',
    { watch: [NIGHT], typed: ['20:15 to 21:30'] },
    `450 health_connect ${NIGHT}, nap 20:15 to 21:30`,
  ],
  [
    'whoever slept little after going to bed early',
    { watch: [NIGHT], typed: ['22:30 to 00:30'] },
    '120 log 22:30 to 00:30',
  ],
  ['half of what the watch has is a night', { watch: [NIGHT], tapped: ['03:15 to 07:00'] }, '225 log 03:15 to 07:00'],
  ["a watch's own nap", { watch: [NIGHT, NAP] }, `450 health_connect ${NIGHT}, nap ${NAP}`],
  [
    'which was tapped as well',
    { watch: [NIGHT, NAP], tapped: ['14:05 to 14:45'] },
    `450 health_connect ${NIGHT}, nap 14:05 to 14:45`,
  ],
  [
    'a watch cuts a night where somebody got up',
    { watch: ['23:00 to 04:00', '04:30 to 06:00'] },
    '390 health_connect 23:00 to 06:00',
  ],
  ['also by day', { watch: ['08:00 to 12:00', '12:30 to 13:40'] }, '310 health_connect 08:00 to 13:40'],
  [
    'two apps tell of a nap',
    { watch: [NIGHT, NAP, '14:05 to 14:45'] },
    `450 health_connect ${NIGHT}, nap 14:00 to 14:45`,
  ],
  [
    'a long nap after a short night',
    { watch: ['01:30 to 05:30'], typed: ['15:00 to 17:10'] },
    '240 health_connect 01:30 to 05:30, nap 15:00 to 17:10',
  ],
  ['the same beside the diary', { diary: 270, tapped: ['15:00 to 17:30'] }, '270 diary, nap 15:00 to 17:30'],
  [
    'in the evening',
    { watch: ['01:30 to 05:30'], tapped: ['20:15 to 23:05'] },
    '240 health_connect 01:30 to 05:30, nap 20:15 to 23:05',
  ],
  ['both in the log', { tapped: ['01:30 to 05:30', '15:00 to 17:10'] }, '240 log 01:30 to 05:30, nap 15:00 to 17:10'],
  [
    'both on the watch',
    { watch: ['01:30 to 05:30', '15:00 to 17:10'] },
    '240 health_connect 01:30 to 05:30, nap 15:00 to 17:10',
  ],
  [
    'the nap alone on the watch',
    { watch: ['15:00 to 17:10'], typed: ['01:30 to 05:30'] },
    '240 log 01:30 to 05:30, nap 15:00 to 17:10',
  ],
  ['whoever wears the watch by day alone', { watch: ['15:00 to 17:10'], diary: 240 }, '240 diary, nap 15:00 to 17:10'],
  [
    'and taps as well',
    { watch: ['15:00 to 17:10'], diary: 240, tapped: ['15:00 to 17:12'] },
    '240 diary, nap 15:00 to 17:12',
  ],
  ['who slept only then', { watch: ['15:00 to 17:10'], diary: 150 }, '130 health_connect 15:00 to 17:10'],
  [
    'a siesta beside a typed number',
    { number: 250, watch: ['00:00 to 04:00'], tapped: ['14:00 to 17:30'] },
    '250 manual, nap 14:00 to 17:30',
  ],
  [
    'a siesta beside whoever lay awake',
    { watch: [NIGHT], typed: ['05:00 to 06:30'], tapped: ['14:00 to 17:30'] },
    '90 log 05:00 to 06:30, nap 14:00 to 17:30',
  ],
  [
    'who falls asleep on the sofa with a watch',
    { watch: [NIGHT, '20:15 to 21:30'] },
    `450 health_connect ${NIGHT}, nap 20:15 to 21:30`,
  ],
  ['which is all there is', { watch: ['20:15 to 21:30'] }, '75 health_connect 20:15 to 21:30'],
  [
    'who sleeps before the night shift, with a watch',
    { watch: ['13:00 to 19:20'], tapped: ['13:00 to 19:00'] },
    '360 log 13:00 to 19:00',
  ],
  ['with a diary', { diary: 390, tapped: ['13:00 to 19:00'] }, '360 log 13:00 to 19:00'],
  ["with another phone's watch", { copy: 380, tapped: ['13:00 to 19:00'] }, '360 log 13:00 to 19:00'],
  [
    'with a number, and the usual times on the page',
    { number: 360, diary: 480, page: NIGHT, tapped: ['13:00 to 19:00'] },
    '360 manual 13:00 to 19:00',
  ],
  [
    'two sleeps between shifts on a watch',
    { watch: ['08:00 to 12:00', '17:00 to 19:00'] },
    '360 health_connect 08:00 to 19:00',
  ],
  ['which are in the log', { copy: 370, tapped: ['08:00 to 12:00', '17:00 to 19:00'] }, '360 log 08:00 to 19:00'],
  [
    'of which the watch knows one',
    { watch: ['08:00 to 12:00'], diary: 390, tapped: ['08:00 to 12:00', '17:00 to 19:00'] },
    '360 log 08:00 to 19:00',
  ],
  ['closed too late and then typed', { tapped: ['23:31 to 10:30'], typed: [NIGHT] }, `450 log ${NIGHT}`],
]

test.each(cases)('%s', (_, known, night) => expect(told(known)).toBe(night))

test('a night that a watch has cut before midnight is of the day on which it ended', () => {
  const sleeps = [
    ...['21:30 to 22:00', '22:10 to 23:45'].map((words) => session(words, -1)),
    ...['00:10 to 03:00', '03:20 to 07:00'].map((words) => session(words)),
    // Dozed off twice, more than an hour before the next night.
    ...['18:10 to 18:50', '19:20 to 20:50'].map((words) => session(words)),
    session('22:00 to 06:00', 1),
  ]
  const nights = [-1, 0, 1].map((later) => measuredNight(sleeps, shiftDay(DAY, later)))
  expect(
    nights.map((night) => night && [night.minutes, night.span && timesOf(night.span), night.naps.map(timesOf)]),
  ).toEqual([null, [515, '21:30 to 07:00', ['18:10 to 20:50']], [480, '22:00 to 06:00', []]])
})

test('whoever lies awake for long goes on with the same night, and whoever dozed on the sofa begins one', () => {
  const nightAfter = (words: string) => {
    const { minutes, span } = measuredNight([session(words, -1), session('00:50 to 07:00')], DAY) ?? {}
    return [minutes, span && timesOf(span)]
  }
  expect(nightAfter('21:20 to 23:20')).toEqual([490, '21:20 to 07:00'])
  expect(nightAfter('22:30 to 23:20')).toEqual([370, '00:50 to 07:00'])
  expect(nightAfter('20:30 to 22:10')).toEqual([370, '00:50 to 07:00'])
})

test('what the log has as the beginning of the next night is no nap', () => {
  const sleep = [session(NIGHT), session('22:30 to 23:20'), session('00:50 to 07:00', 1)]
  const naps = (log: LogRow[]) =>
    nightOn(DAY, {
      live: { ...NOTHING_LIVE, sleep },
      stored: new Map(),
      diary: new Map(),
      sessions: [],
      logged: loggedByDay(log, []),
    }).naps.map(timesOf)
  expect([naps([]), naps([entry('22:30 to 07:00', true, 1)])]).toEqual([['22:30 to 23:20'], []])
})

test.each([
  [{ typed: [NIGHT] }, 1410],
  [{ typed: [NAP] }, null],
  [{ watch: ['15:00 to 17:59'] }, null],
  [{ typed: ['15:00 to 18:00'] }, 900],
  [{ number: 400, tapped: [NAP] }, null],
  [{ diary: 400 }, null],
])('the bedtime of %j', (known: Known, time) => {
  expect(nightOf(factsOf(known)).bedtime).toBe(time)
})

test('a typed night corrects what was tapped, also across midnight, and gives it back', () => {
  // Closed right away by mistake, so that it ended the evening before.
  const mistake = entry('23:01 to 23:20', false, -1)
  const rows = [mistake, entry('23:25 to 09:00'), entry('23:00 to 07:00', true), entry('08:30 to 09:10', true)]
  const days = loggedByDay(rows, [])
  expect([...days.keys()]).toEqual([DAY])
  const times = days.get(DAY)?.map((one) => [timesOf(one), one.corrects.map(timesOf)])
  // The longer one would still be corrected by the other.
  expect(times).toEqual([
    ['23:00 to 07:00', ['23:01 to 23:20']],
    ['08:30 to 09:10', []],
  ])
  const older = rows.map(({ is_typed, ...row }) => row)
  expect(loggedByDay(older, [])).toEqual(days)
})
