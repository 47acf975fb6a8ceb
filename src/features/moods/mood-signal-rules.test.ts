import { shiftDay } from '@/core/days'
import { currentSignal, familyOf, isHeavy, needsSupport, suggestionFor, thanksNudgeDue } from './mood-signal-rules'
import { pickPrompt } from './prompt-rules'

const [today, yesterday] = ['2026-03-10', '2026-03-09']
const now = new Date('2026-03-10T18:00:00Z')
const checkin = (mood: string, hour: number, energy: 1 | 2 | 3 | null = null) => ({
  mood,
  energy,
  at: `2026-03-10T${String(hour).padStart(2, '0')}:00:00.000Z`,
})
const hoursAgo = (hours: number) => new Date(now.getTime() - hours * 3_600_000).toISOString()
const page = (date: string, mood: string, updated_at: string | null = hoursAgo(1)) => ({ date, mood, updated_at })

test.each([
  ['the newest check-in', [checkin('tired', 14), checkin('happy', 9, 3)], [page(today, 'calm')], 'tired checkin'],
  ["today's page", [], [page(yesterday, 'down'), page(today, 'calm')], 'calm page'],
  ['a recent page of yesterday', [], [page(yesterday, 'down', hoursAgo(23))], 'down yesterday'],
  ['nothing from an older one', [], [page(yesterday, 'down', hoursAgo(25))], null],
  ['nothing from one without a time', [], [page(yesterday, 'down', null)], null],
])('the mood that counts comes from %s', (_, checkinsToday, pages, expected) => {
  const signal = currentSignal({ today, yesterday, checkinsToday, pages, now })
  expect(signal && `${signal.mood} ${signal.from}`).toBe(expected)
})

test.each([
  [['down', 'frustrated'], true],
  [['happy', 'frustrated'], false],
  [['down', 'down', 'anxious'], false],
  [['down', 'overwhelmed', 'calm'], false],
])('after %s the day is heavy: %s', (moods, heavy) => {
  const checkins = moods.map((mood, hour) => checkin(mood, hour))
  const family = familyOf(currentSignal({ today, yesterday, checkinsToday: checkins, pages: [], now }))
  expect(isHeavy(checkins, family)).toBe(heavy)
})

test.each([
  [[0, -1, -2], true],
  [[-1, -2, -3], true],
  [[0, -1, -3], false],
])('rough pages %s days from today ask for support: %s', (days, support) => {
  const pages = days.map((back) => page(shiftDay(today, back), 'down'))
  expect(needsSupport([], pages, today, shiftDay)).toBe(support)
})

test('two rough check-ins ask for support', () => {
  expect(needsSupport([checkin('overwhelmed', 1), checkin('overwhelmed', 2)], [], today, shiftDay)).toBe(true)
})

test("the day's idea and prompt change with the day", () => {
  const on = (day: number, hour: number) => new Date(2026, 2, day, hour)
  expect(suggestionFor('unpleasant_high', on(4, 8))?.text).toBe('A short walk to clear your head')
  expect(suggestionFor('unpleasant_high', on(5, 8))?.text).toBe('Put it on the page')
  expect(suggestionFor('pleasant_low', on(5, 8), { thanksDue: true })?.text).toBe('Write down what made it good')
  expect(suggestionFor('neutral', on(5, 8))).toBeNull()
  expect(pickPrompt('pleasant_high', on(1, 8))).toBe('Where do you want to spend this energy today?')
  expect(pickPrompt('pleasant_high', on(1, 18))).toBe('What made today possible?')
  expect(pickPrompt('pleasant_high', on(1, 8), 5)).toBe('What is the one thing today is for?')
})

test.each([
  [null, true],
  ['2026-03-10', true],
  ['2026-03-04', false],
  ['2026-03-03', true],
  ['soon', false],
])('thanks last offered on %s are due: %s', (last, due) => expect(thanksNudgeDue(last, today)).toBe(due))
