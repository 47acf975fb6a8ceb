/*
 * Checks the title and line that `sharingWords` gives for plain page objects: private pages with
 * different readers, one that is still public as last saved, and a shared one under a closed
 * account.
 */
import { sharingWords } from './sharing-words'

const page = { shared: false, isPublic: false, sharing: 'known' as const, entryId: 'a', source: 'server' as const }

// Four and five circles stand on either side of the cut: four are all named, five become three
// names and a count of 2.
test.each([
  [[], 'Private, just for you', 'Nobody else can read this.'],
  [null, 'Private', 'Only circles that you opened your diary to can read this.'],
  [['Book club'], 'Private, for you and your circles', 'Book club can read this.'],
  [['A', 'B', 'C', 'D'], 'Private, for you and your circles', 'A, B, C and D can read this.'],
  [['A', 'B', 'C', 'D', 'E'], 'Private, for you and your circles', 'A, B, C and 2 more circles can read this.'],
])('a private page that %p read', (readers, title, who) => {
  expect(sharingWords(page, readers)).toEqual([title, `${who} Tap to share it, one page at a time, on purpose.`])
})

test('a page that others still read is not called private', () => {
  const [title, line] = sharingWords({ ...page, isPublic: true }, [])
  expect(title).toBe('Private once you save it')
  expect(line).toMatch(/^The page as you last saved it is still shared\./)
})

test('nobody with a closed account is told that strangers will read their page, also before its first save', () => {
  // Readers can be null here, since a shared page gets its words before they are looked at.
  const words = (isPublic: boolean) => sharingWords({ ...page, shared: true, isPublic }, null, true)
  expect(words(false)[0]).toBe('Shared with your pen friends once you save it')
  expect(words(true)[0]).toBe('Shared with your pen friends')
  for (const [, line] of [words(false), words(true)]) expect(line).toMatch(/^Your account is private/)
})
