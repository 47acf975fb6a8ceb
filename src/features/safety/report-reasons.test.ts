import { reasonsFor, saysEnough } from './report-reasons'

const keys = (...asked: Parameters<typeof reasonsFor>) => reasonsFor(...asked).map(({ key }) => key)
const hintOf = (accepted: Set<string> | null) => reasonsFor('entry', accepted).find(({ key }) => key === 'sexual')?.hint

test('children have a lane of their own where the server takes concerns, and a concern is never spam', () => {
  const accepted = new Set(['concern'])
  expect(keys('message', accepted)).toEqual(['child_safety', 'harassment', 'sexual', 'spam', 'self_harm', 'other'])
  expect(keys('concern', null)).toEqual(['harassment', 'sexual', 'self_harm', 'other'])
  expect([hintOf(accepted), hintOf(null)]).toEqual([
    'Explicit material.',
    'Explicit material, or content involving a minor.',
  ])
})

test.each([
  ['entry', '', true],
  ['concern', ' ab ', false],
  ['concern', '🙁🙁', false],
  ['concern', 'abc', true],
])('%s "%s" says enough: %s', (type, details, enough) => expect(saysEnough(type, details)).toBe(enough))
