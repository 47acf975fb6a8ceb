import { readPins, shownSections, togglePin } from './sidebar-rules'

test.each([
  [null, []],
  ['not json', []],
  ['{"a":1}', []],
  ['["/habits",7,null,"/nowhere","/food"]', ['/habits', '/food']],
  ['["/habits","/food","/year","/search","/plans"]', ['/habits', '/food', '/year', '/search']],
])('stored pins %s read as %j', (text, pins) => {
  expect(readPins(text)).toEqual(pins)
})

test('a fifth pin is refused, and a held pinned row is unpinned', () => {
  const four = ['/habits', '/food', '/year', '/search']
  expect(togglePin(['/habits'], '/food')).toEqual({ pins: ['/habits', '/food'], done: 'added' })
  expect(togglePin(four, '/plans')).toEqual({ pins: four, done: 'full' })
  expect(togglePin(four, '/year')).toEqual({ pins: ['/habits', '/food', '/search'], done: 'removed' })
})

test('a pinned link moves to the top, and one that may not show stays away', () => {
  const sections = shownSections(['/money', '/year'], ({ href }) => ['/year', '/progress', '/habits'].includes(href))
  expect(sections.map(({ text, links }) => [text, ...links.map(({ href }) => href)])).toEqual([
    ['sidebar.section.pinned', '/year'],
    ['sidebar.section.bodyDay', '/habits'],
    ['sidebar.section.lookBack', '/progress'],
  ])
})
