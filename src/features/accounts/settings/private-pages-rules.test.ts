import { readersSentence } from './private-pages-rules'

test.each([
  ['', 'No circle'],
  ['Alpha', 'Alpha'],
  ['Alpha Beta', 'Alpha and Beta'],
  ['Alpha Beta Gamma', 'Alpha, Beta and Gamma'],
  ['Alpha Beta Gamma Delta', 'Alpha, Beta and 2 more circles'],
  ['Alpha Beta Gamma Delta Epsilon', 'Alpha, Beta and 3 more circles'],
])('%s can read', (names, readers) => {
  expect(readersSentence(names.split(' ').filter(Boolean))).toMatch(new RegExp(`^${readers} can read`))
})
