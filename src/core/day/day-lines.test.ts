/*
 * Checks how a day's lines are sorted, grouped by part of the day, filtered by kind and counted in
 * one sentence. The lines are minimal, with just the fields that these functions read set to
 * something telling.
 */
import { type DayItem, type DayKind, groupByPart, hiddenFilter, latest, sortItems, summaryLine } from './day-lines'

const line = (id: string, at: string | null = null): DayItem => ({ id, kind: 'habit', at, emoji: '', text: '' })
const at = (hour: number) => new Date(2025, 2, 1, hour).toISOString()
const ids = (items: DayItem[]) => items.map((item) => item.id).join(' ')

test('lines go by time, equal and undated ones as they came', () => {
  // "x" has no time and "bad" an unreadable one: both rank last, and the stable sort keeps them in
  // the order given.
  const lines = [line('x'), line('noon', at(12)), line('bad', 'soon'), line('six', at(6)), line('noon2', at(12))]
  expect(ids(sortItems(lines))).toBe('six noon noon2 x bad')
  expect(ids(latest(lines, 3))).toBe('bad noon2 noon')
  expect(groupByPart(lines).map((group) => `${group.part}: ${ids(group.items)}`)).toEqual([
    'Morning: six',
    'Afternoon: noon noon2',
    'Anytime: x bad',
  ])
})

test('hidden kinds drop out', () => {
  const lines = [line('a'), { ...line('b'), kind: 'meal' as const }]
  expect(ids(hiddenFilter(lines, ['meal']))).toBe('a')
  // With nothing hidden the very same array comes back, not a copy, so changing the result would
  // change the input.
  expect(hiddenFilter(lines, [])).toBe(lines)
})

const did = (kind: DayKind, text = '', uncounted?: true) => ({ kind, text, uncounted })

// Phrases follow the fixed count order and not that of the lines. The activity phrase depends on
// the texts: two walks are named as such, but a run among them makes it "3 activities".
test.each([
  [[did('activity', 'Walked 2 km'), did('activity', 'Walked home'), did('activity', 'Ran')], '3 activities'],
  [[did('activity', 'Walked 2 km'), did('activity', 'Walked home')], '2 walks'],
  [[did('meal'), did('routine'), did('habit')], '1 habit · your routine · 1 meal'],
  [[did('library'), did('library'), did('circle')], '1 circle check in · 2 library moves'],
  [[did('health'), did('habit', '', true)], ''],
])('a day of %j', (lines, words) => {
  expect(summaryLine(lines)).toBe(words)
})
