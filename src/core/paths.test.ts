import { hasPath, setPaths } from './paths'

test.each([
  ['/', true],
  ['/two', true],
  ['/(tabs)/two', false],
  ['/community/books', true],
  ['/community/books/manage', true],
  ['/community/post/7', true],
  ['/community', false],
  ['/routine-run?id=4', true],
  ['/chat/9?kind=circle', true],
  ['/chat', false],
  ['/nowhere', false],
  ['/login/', true],
])('%s is there: %s', (href, there) => {
  setPaths([
    './_layout.tsx',
    './+not-found.tsx',
    './(tabs)/_layout.tsx',
    './(tabs)/index.tsx',
    './(tabs)/two.tsx',
    './community/[slug]/index.tsx',
    './community/[slug]/manage.tsx',
    './community/post/[id].tsx',
    './routine-run.tsx',
    './chat/[id].tsx',
    './login.tsx',
  ])
  expect(hasPath(href)).toBe(there)
})
