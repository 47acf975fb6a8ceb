import { comfortShelf, wouldBeComfort } from './comfort-rules'

const thing = (id: string, more: object = {}) => ({
  id,
  status: 'doing' as const,
  rating: null,
  finished_on: null,
  feel_tags: [] as string[],
  heads_up: [] as string[],
  comfort_excluded: false,
  ...more,
})
const comforting = { feel_tags: ['light', 'comforting'] }

test('the comfort shelf holds what was good to come back to, the dearest first', () => {
  const items = [
    thing('five stars, not finished', { rating: 5 }),
    thing('loved', { status: 'done', rating: 4 }),
    thing('liked', { status: 'done', rating: 3 }),
    thing('loved, then dropped', { status: 'dropped', finished_on: '2026-01-01', rating: 5 }),
    thing('twice, unrated'),
    thing('comforting', comforting),
    thing('heavy', { ...comforting, heads_up: ['grief'] }),
    thing('left out', { ...comforting, comfort_excluded: true }),
    thing('comforting, rated', { ...comforting, rating: 1 }),
  ]
  const finished = new Map([['twice, unrated', 2]])
  expect(comfortShelf(items, finished).map(({ id }) => id)).toEqual([
    'comforting, rated',
    'comforting',
    'twice, unrated',
    'loved, then dropped',
    'loved',
  ])
  expect(items.filter((item) => wouldBeComfort(item, 0)).map(({ id }) => id)).toContain('left out')
})
