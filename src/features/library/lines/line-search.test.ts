import { searchLines } from './line-search'
import { quotePreview } from './quotes-store'

test('kept lines are found by their words and their place, on things that are still there', () => {
  const line = (item_id: string, body: string, location: string | null = null) => ({ item_id, body, location })
  const lines = [line('a', 'Fear is the mind-killer'), line('a', 'دیوان', 'p. 12'), line('gone', 'Fear')]
  const found = (query: string) => searchLines(query, lines, [{ id: 'a' }]).map(({ body }) => body)
  expect([found('MIND killer'), found('fear'), found('P12'), found('p 12'), found('غزل'), found('f')]).toEqual([
    ['Fear is the mind-killer'],
    ['Fear is the mind-killer'],
    [],
    ['دیوان'],
    [],
    [],
  ])
  expect(quotePreview('  one\n\n two ')).toBe('one two')
})
