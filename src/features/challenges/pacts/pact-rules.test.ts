import { shiftDay } from '@/core/days'
import { derivePact, type LoadedPact, sealBetween, withFreeze, withMyDay } from './pact'
import {
  awayLine,
  freezeOffer,
  type PactInput,
  pactMilestone,
  pactState,
  personWeek,
  skipsLeft,
  untilWords,
} from './pact-rules'
import { usernameIn } from './pact-words'

// A Wednesday.
const today = '2026-03-11'
const ago = (days: number) => shiftDay(today, -days)

/**
 * A pact by two rows of letters, a day each up to today: "d" done, "s" skipped, "a" away, "." nothing. In a third row "f" is
 * a freeze.
 */
function days(me: string, partner: string, freezes = ''): PactInput {
  const each = <T>(letters: string, to: (letter: string, date: string) => T[]) =>
    Array.from(letters, (letter, at) => to(letter, ago(letters.length - 1 - at))).flat()
  const logs = (userId: string, letters: string) =>
    each(letters, (letter, date): PactInput['logs'] =>
      letter === 'd' || letter === 's'
        ? [{ userId, date, status: letter === 'd' ? 'done' : 'skipped', reason: letter === 's' ? 'Busy' : null }]
        : [],
    )
  const away = (userId: string, letters: string) =>
    each(letters, (letter, date) => (letter === 'a' ? [{ userId, from: date, until: date }] : []))
  return {
    members: ['me', 'sara'],
    startDate: ago(me.length - 1),
    logs: [...logs('me', me), ...logs('sara', partner)],
    freezes: each(freezes, (letter, date) => (letter === 'f' ? [{ date, usedBy: 'sara' }] : [])),
    away: [...away('me', me), ...away('sara', partner)],
  }
}
const both = (letters: string, freezes = '') => days(letters, letters, freezes)

test.each<[name: string, input: PactInput, state: object]>([
  ['nobody else', { ...both('ddd'), members: ['me', 'me'] }, { run: 0, verdicts: new Map() }],
  ['a freeze for seven days', both('ddddddd'), { run: 7, best: 7, freezes: 1, keptDays: 7 }],
  ['two freezes at most', both('d'.repeat(21)), { run: 21, freezes: 2 }],
  [
    'a freeze is earned over a break',
    both('dddddd.d..'),
    { run: 1, best: 6, freezes: 1, brokenOn: ago(3), brokenRun: 6 },
  ],
  ['a missed day', both('ddddd..dd'), { run: 2, best: 5, brokenOn: ago(3), brokenRun: 5 }],
  ['yesterday is open', days('ddd.d', 'dddd.'), { run: 3, brokenOn: null }],
  ['one skips', days('ddsd', 'dd.d'), { run: 3 }],
  ['one is away', days('ddad', 'dd.d'), { run: 3 }],
  // From Sunday on: the third skip of the week doesn't count.
  ['skips beyond two', days('ddsss..', 'ddddd..'), { run: 2, brokenOn: null }],
  ['a freeze', both('ddddddd..', '.......f.'), { run: 7, freezes: 0 }],
  ['a freeze that nobody had', both('ddd...', '...f..'), { run: 0, freezes: 0, brokenOn: ago(2) }],
  ['a freeze for today spends nothing', both('ddddddd.', '.......f'), { run: 7, freezes: 1 }],
  ['a start ahead', { ...both(''), startDate: ago(-2) }, { run: 0, verdicts: new Map() }],
])('the run: %s', (_name, input, state) => expect(pactState(input, today)).toMatchObject(state))

test("a week's third skip is judged like nothing", () => {
  // Saturday and two days of the next week all count.
  const verdicts = (letters: string) => [
    ...pactState(days(letters, 'd'.repeat(letters.length)), today).verdicts.values(),
  ]
  expect(verdicts('sss..')).toEqual(['skipped', 'skipped', 'skipped', 'pending', 'pending'])
  const saturday = pactState(days('ssss', 'dddd'), '2026-03-14').verdicts
  expect([...saturday.values()].slice(0, 4)).toEqual(['skipped', 'skipped', 'missed', 'missed'])
})

test.each<[input: PactInput, offer: object]>([
  [both('ddddddd..'), { can: true, day: ago(1), keeps: 7, short: false }],
  [both('ddddddd.d'), { can: true, keeps: 8 }],
  [both('dddddddd'), { can: false, short: false }],
  [both('ddd.d'), { can: false, short: true }],
  // Begun yesterday, or after a new start: there was nothing to lose.
  [both('.d'), { can: false, short: false }],
  [both('ddddddd...d'), { can: false, short: false }],
  [both('ddddddd..', '.......f.'), { can: false, short: false }],
])('a freeze for yesterday %#', (input, offer) => expect(freezeOffer(input, today)).toMatchObject(offer))

const loaded: LoadedPact = {
  id: 'p',
  title: 'Walks',
  action: 'Walk',
  conversationId: null,
  createdBy: 'me',
  startDate: ago(9),
  members: ['me', 'sara'],
  partnerId: 'sara',
  partnerName: 'Sara',
  partnerUsername: 'sara',
  partners: ['Sara'],
  names: { sara: 'Sara' },
  stage: 'active',
  hadPartner: true,
  askedName: null,
  ready: true,
  input: null,
  doneToday: [],
  brokenAt: null,
  memberCount: 2,
  storedRun: 0,
  storedBest: 0,
}
const pactOf = (input: PactInput, more: Partial<LoadedPact> = {}) =>
  derivePact({ ...loaded, input, ...more }, 'me', today)

test('a seal is for days that nothing takes back', () => {
  const ticked = (input: PactInput) => {
    const before = pactOf(input)
    return sealBetween(before, withMyDay(before, 'me', today, 'done'))
  }
  expect(ticked(days('dddddd.', 'ddddddd'))).toMatchObject({ n: 7, title: 'A week, together' })
  // Six days and today, with yesterday still empty: tomorrow the run would be 1.
  const open = days('dddddd..', 'dddddd.d')
  expect(ticked(open)).toBeNull()
  expect(withMyDay(pactOf(open), 'me', today, 'done')).toMatchObject({ run: 7, sureRun: 1, best: 6 })
  // A freeze for that day makes the run sure.
  const frozen = pactOf(both('dddddddddddddd.d'.slice(1)))
  expect(sealBetween(frozen, withFreeze(frozen, 'me', today))).toMatchObject({ n: 14 })
})

test('a pact as one of the two sees it', () => {
  const input = days('ddddddd.s', 'ddddddd.a')
  const pact = pactOf({ ...input, freezes: [{ date: ago(1), usedBy: null }] }, { storedBest: 20 })
  expect(pact).toMatchObject({
    run: 7,
    best: 20,
    freezes: 0,
    mine: 'skipped',
    myReason: 'Busy',
    skipsLeft: 2,
    yesterdayOpen: false,
    others: [{ id: 'sara', name: 'Sara', status: null, reason: null, awayUntil: today }],
    recentFreezes: [{ date: ago(1), byMe: false, byName: 'Your partner' }],
  })
  expect(withMyDay(pact, 'me', today, null)).toMatchObject({ mine: null, myReason: null })
  // An older server knows no more than who was there today.
  const older = derivePact({ ...loaded, ready: false, doneToday: ['sara'], storedRun: 3 }, 'me', today)
  expect(older).toMatchObject({ run: 3, mine: null, allToday: false })
  expect(withMyDay(older, 'me', today, 'done')).toMatchObject({ mine: 'done', allToday: true })
})

test("one person's week", () => {
  const marks = (input: PactInput, who = 'me') =>
    personWeek(input, pactState(input, today), who, today).map(({ mark }) => mark)
  const rest = ['future', 'future', 'future']
  expect(marks(days('s.d', 'dd.'))).toEqual(['before', 'skipped', 'open', 'done', ...rest].slice(0, 7))
  expect(marks(days('dd.d', 'ddsd'))).toEqual(['done', 'done', 'off', 'done', ...rest])
  expect(marks(days('dddddddd.d.d', 'ddddddddd..d'), 'sara').slice(0, 4)).toEqual(['done', 'missed', 'open', 'done'])
  expect(marks({ ...days('d', 'd'), away: [{ userId: 'me', from: ago(-1), until: ago(-2) }] })).toEqual([
    ...['before', 'before', 'before', 'done', 'away', 'away', 'future'],
  ])
})

test('usernames', () => {
  expect(['@@Sara_1 ', 'ab', 'a.b.c', 'x'.repeat(31), undefined].map(usernameIn)).toEqual([
    ...['Sara_1', null, null, null, null],
  ])
})

test('skips left, seals and words', () => {
  expect([skipsLeft(days('s.s', '...'), 'me', today), skipsLeft(days('ss.', '...'), 'me', today)]).toEqual([1, 0])
  const seals = [
    [6, 7],
    [7, 8],
    [13, 31],
  ].map(([a = 0, b = 0]) => pactMilestone(a, b, 'Walks', 'Sara')?.n)
  expect(seals).toEqual([7, undefined, 14])
  expect([ago(1), today, ago(-1), ago(-6), ago(-7)].map((day) => untilWords(day, today))).toEqual([
    ...['today', 'today', 'tomorrow', 'Tuesday', 'Mar 18'],
  ])
  expect([awayLine('', true, today, today), awayLine('Sara', false, ago(-1), today)]).toEqual([
    ...['You are away today.', 'Sara is away until tomorrow.'],
  ])
})
