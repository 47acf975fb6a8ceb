import { lostWords, quoted } from './taken-back'

const POST = { title: 'Awake at three', body: 'My brother snores', feeling: 'down', is_anonymous: false }

test.each([
  ['another title', { title: 'Awake at four' }, 'Awake at three'],
  ['other words below the same title', { body: 'Somebody snores' }, 'My brother snores'],
  ['another feeling alone', { feeling: 'okay' }, null],
])('of a post that is taken back for %s, its writer hears what is gone', (_, next, heard) => {
  expect(lostWords(POST, { ...POST, is_anonymous: true, ...next })).toBe(heard)
})

test('a reply is known by its words, not by who reads it', () => {
  const reply = { parent_id: null, visibility: 'public', body: 'Is your knee better?' }
  expect(lostWords(reply, { ...reply, visibility: 'private', body: 'Is it better?' })).toBe('Is your knee better?')
})

test.each([
  [['Day 11 without sugar'], '“Day 11 without sugar” was'],
  [['I wonder…'], '“I wonder…” was'],
  [
    ['Day 11 without sugar, and I keep thinking of my grandmother and her doughnuts'],
    '“Day 11 without sugar, and I keep thinking of my…” was',
  ],
  [['Day 11', 'Day 12'], '“Day 11” and “Day 12” were'],
])('%j is quoted as a person would', (texts, sentence) => {
  expect(quoted(texts)).toBe(sentence)
})
