import { shiftDay } from '@/core/days'
import { factsFor, pickLines, type WeekFacts, type WeekSources } from './week-facts'

const MONDAY = '2026-03-02'
const at = (later: number) => shiftDay(MONDAY, later)
const nothing: WeekSources = { pages: [], checkins: [], sessions: [], habits: [], logs: [], money: null }
const none = factsFor(nothing, MONDAY)

test('a weekly habit that was kept once was kept, and what was skipped or not begun is no chance', () => {
  const habit = (
    id: string,
    frequency: string,
    custom_days: number[] | null = null,
    created = '2026-01-01T12:00:00Z',
  ) => ({
    id,
    frequency,
    custom_days,
    created_at: created,
  })
  const log = (habit_id: string, later: number, status: string | null = 'done') => ({
    habit_id,
    date: at(later),
    status,
  })
  const kept = (habits: WeekSources['habits'], logs: WeekSources['logs'], today?: string) => {
    const { done, chances } = factsFor({ ...nothing, habits, logs }, MONDAY, today).habits ?? {}
    return [done, chances]
  }
  // Its week ends on Sunday, and the Monday after is another one.
  expect(kept([habit('a', 'weekly')], [log('a', 6), log('a', 7)])).toEqual([1, 1])
  expect(kept([habit('a', 'weekly')], [])).toEqual([0, 1])
  expect(kept([habit('a', 'weekly')], [log('a', 2, 'skipped')])).toEqual([0, 0])
  expect(kept([habit('a', 'daily')], [log('a', 0, null), log('a', 1, 'skipped')])).toEqual([1, 6])
  expect(kept([habit('a', 'custom_days', [1, 3])], [log('a', 0), log('a', 1)])).toEqual([1, 2])
  expect(kept([habit('a', 'daily', null, new Date(`${at(5)}T12:00`).toISOString())], [])).toEqual([0, 2])
  // On a Wednesday the rest of the week is nobody's failure.
  expect(kept([habit('a', 'daily'), habit('b', 'weekly')], [log('a', 0), log('a', 2)], at(2))).toEqual([2, 3])
  // What isn't ticked yet can be until midnight, on the last day too.
  const open = [habit('a', 'daily'), habit('b', 'weekly')]
  expect(kept(open, [log('a', 0), log('a', 3)], at(4))).toEqual([2, 4])
  expect(kept(open, [log('a', 5)], at(6))).toEqual([1, 6])
  expect(kept(open, [log('a', 5)], at(7))).toEqual([1, 8])
  // One that was put away on Thursday counts until then.
  const away = { ...habit('a', 'daily'), archived_at: new Date(`${at(3)}T12:00`).toISOString() }
  expect(kept([away], [log('a', 0), log('a', 1)])).toEqual([2, 3])
  // On Thursday nobody asked for it.
  const logs = [log('a', 1), log('a', 2), log('b', 3)]
  const ticked = { habits: [habit('a', 'weekly'), habit('b', 'custom_days', [1, 2])], logs }
  expect(pickLines(factsFor({ ...nothing, ...ticked }, MONDAY), none)).toContain('You kept 3 habit ticks.')
})

test('what changed most comes first, and five lines are enough', () => {
  const spend = { category: 'food', currency: 'GBP' }
  const now: WeekFacts = {
    ...none,
    writing: 4,
    walks: 3,
    workouts: 2,
    habits: { done: 12, chances: 15, ticks: 12, count: 3 },
    spend: { ...spend, minor: 5000 },
    moods: new Map([['pleasant_low', 4]]),
  }
  const before: WeekFacts = {
    ...none,
    walks: 1,
    workouts: 2,
    habits: { done: 6, chances: 15, ticks: 12, count: 3 },
    spend: { ...spend, minor: 10_000 },
  }
  expect(pickLines(now, before, () => ({ label: 'Food', amount: '£50' }))).toEqual([
    'You wrote on 4 days.',
    'You walked on 3 days, 2 more than last week.',
    'You kept your habits on 12 of 15 chances.',
    'Food was your biggest spend, £50.',
    'You worked out on 2 days, the same as last week.',
  ])
})

test('an empty week, one without walks after some, and a heavy one', () => {
  const empty = 'No pages this week. The page is there when you want it.'
  expect(pickLines(none, none)).toEqual([empty])
  expect(pickLines(none, { ...none, walks: 2 })).toEqual([empty, 'You walked on 0 days, 2 fewer than last week.'])
  // A week without any trace may have been before the first one here.
  expect(pickLines({ ...none, walks: 2 }, none)).toEqual([empty, 'You walked on 2 days.'])
  expect(pickLines({ ...none, walks: 2 }, { ...none, showedUp: 1 })[1]).toBe(
    'You walked on 2 days, 2 more than last week.',
  )
  // On a Friday three more days may come.
  const friday = factsFor({ ...nothing, sessions: [{ local_date: at(1), kind: 'walk' }] }, MONDAY, at(4))
  expect([4, 5].map((walks) => pickLines(friday, { ...none, walks })[1])).toEqual([
    'You walked on 1 day.',
    'You walked on 1 day, 4 fewer than last week.',
  ])
  const pages = ['down', 'tired', 'happy'].map((mood, later) => ({ date: at(later), mood }))
  expect(pickLines(factsFor({ ...nothing, pages }, MONDAY), none)).toEqual([
    'This was a heavy week. You still showed up on 3 days. Be gentle with yourself this week.',
  ])
})

test('a day feels as its last check-in, or else as its page', () => {
  const pages = [0, 1, 2].map((later) => ({ date: at(later), mood: 'calm' }))
  const felt = (hour: string, mood: string) => ({
    local_date: at(0),
    at: `${at(0)}T${hour}:00:00.000Z`,
    mood,
    energy: null,
  })
  const facts = factsFor({ ...nothing, pages, checkins: [felt('18', 'anxious'), felt('09', 'happy')] }, MONDAY)
  expect(pickLines(facts, none)).toEqual(['You wrote on 3 days.', '2 calm days and 1 tense day.'])
})

test('the greatest spend is told in the currency that was used most, of this week and of nothing received', () => {
  const paid = (later: number, category: string, amountMinor: number, currency = 'EUR', kind = 'spent' as const) => ({
    ...{ category, amountMinor, currency, kind },
    localDate: at(later),
  })
  const money = [
    paid(0, 'food', 1200),
    paid(6, 'food', 900),
    paid(2, 'fun', 2000),
    paid(3, 'gifts', 90_000, 'USD'),
    paid(7, 'fun', 50_000),
    { ...paid(4, 'other', 250_000), kind: 'received' as const },
  ]
  expect(factsFor({ ...nothing, money }, MONDAY).spend).toEqual({ category: 'food', minor: 2100, currency: 'EUR' })
  expect(factsFor({ ...nothing, money: money.slice(-1) }, MONDAY).spend).toBeNull()
})
