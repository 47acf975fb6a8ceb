import { shiftDay } from '@/core/days'
import type { Pact } from '../pact'
import { awayLines, leaveQuestion, reasonOf, runNote, statusLine, turnOf, wordsOf } from './card-words'

const today = '2026-03-11'
const ago = (days: number) => shiftDay(today, -days)
const offer = { can: false, day: ago(1), keeps: 0, short: false }
const sara = { id: 'sara', name: 'Sara', status: null, reason: null, awayUntil: null }
const pact = (more: object) =>
  ({
    stage: 'active',
    ready: true,
    partnerName: 'Sara',
    askedName: null,
    others: [sara],
    offer,
    input: null,
    mine: null,
    myReason: null,
    myYesterday: null,
    myAwayUntil: null,
    run: 0,
    best: 12,
    brokenOn: null,
    ...more,
  }) as unknown as Pact

test.each<[more: object, note: string | null]>([
  [{ offer: { ...offer, can: true, keeps: 1 } }, 'Yesterday slipped. A freeze keeps your 1 day going.'],
  [
    { offer: { ...offer, can: true, keeps: 8 }, myYesterday: 'done' },
    'Sara has not logged yesterday yet. If it stays that way, a freeze keeps your 8 days going.',
  ],
  [{ offer: { ...offer, short: true }, run: 3 }, 'Yesterday slipped, and there is no freeze saved to cover it.'],
  // Nobody is blamed for the other's day, nor for one before there was a run.
  [{ offer: { ...offer, short: true }, run: 3, myYesterday: 'done' }, null],
  [{ yesterdayOpen: true, run: 1 }, null],
  [
    { brokenOn: ago(2) },
    'It reset on Monday. Best was 12. Every day you kept together stays. Log today to start again.',
  ],
  [{ brokenOn: ago(2), mine: 'done' }, 'It reset on Monday. Best was 12. Every day you kept together stays.'],
  [{ brokenOn: ago(6), run: 4 }, 'It reset on Thursday. Best was 12.'],
  [{ brokenOn: ago(7), run: 5 }, null],
])('the note about a run %#', (more, note) => expect(runNote(pact(more), today)).toBe(note))

test('both stand in a line, and who is away below it', () => {
  const other = { ...sara, status: 'skipped', reason: 'Ill', awayUntil: ago(-1) }
  const both = pact({ mine: 'done', others: [other], myAwayUntil: today })
  expect(statusLine(both)).toBe('You: done  ·  Sara: skipped (Ill)')
  expect(awayLines(both, today)).toEqual(['You are away today.', 'Sara is away until tomorrow.'])
})

test.each<[more: object, turn: string | null]>([
  [{}, 'your turn'],
  [{ mine: 'done' }, 'waiting on them'],
  [{ mine: 'skipped', myAwayUntil: today }, 'skipped today'],
  [{ myAwayUntil: today }, null],
  [{ mine: 'done', others: [{ ...sara, awayUntil: today }] }, null],
  [{ mine: 'done', others: [{ ...sara, status: 'skipped' }] }, null],
  [{ startDate: ago(-1) }, null],
  [{ startDate: ago(-1), mine: 'done' }, null],
])('whose turn it is %#', (more, turn) => expect(turnOf(pact({ startDate: today, ...more }), today)).toBe(turn))

test('a pact that goes says what stays', () => {
  const logs = [{ userId: 'me', date: today, status: 'done', reason: null }]
  const message = (more: object) => leaveQuestion(pact({ stage: 'alone', ...more }), 'me').message
  expect(message({ input: { logs } })).toBe('It goes from your list. The days you kept in it stay on your day pages.')
  expect(message({ input: { logs: [] } })).toBe('It goes from your list.')
})

test('a reason that is changed begins as it was saved', () => {
  const saved = ['Ill', 'Busy. Two deadlines', 'Illness at home', 'Rest day. Sore. Very'].map(wordsOf)
  expect(saved.map(({ reason }) => reason)).toEqual(['Ill', 'Busy', '', 'Rest day'])
  expect(saved.map(reasonOf)).toEqual(['Ill', 'Busy. Two deadlines', 'Illness at home', 'Rest day. Sore. Very'])
  expect(reasonOf(wordsOf(null))).toBeNull()
})
