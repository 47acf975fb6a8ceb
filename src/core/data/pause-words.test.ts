import { parseRestriction, pauseWords, restrictionSentence } from './pause-words'

const ALWAYS = ' Your journal and everything private still work.'

test.each([
  ['restricted:timeout:forever', 'Posting to others is paused for now.'],
  ['P0001 Restricted:SUSPEND', 'Posting to others is paused for now.'],
  ['restricted:ban:2026-03-10T09:00:00Z', 'Posting to others is closed for your account.'],
  ['restricted:timeout:2026-03-10T09:00:00.5Z, sorry', 'Posting to others is paused until Tue, Mar 10.'],
])('%s', (message, sentence) => {
  const restriction = parseRestriction({ message })
  expect(restriction && restrictionSentence(restriction)).toBe(sentence + ALWAYS)
})

test('a reason is added, and other refusals are none', () => {
  expect(restrictionSentence({ kind: 'ban', until: null }, ' Spam ')).toMatch('account. Reason: Spam. Your journal')
  expect([parseRestriction(null), parseRestriction({ message: 'restricted:warn' })]).toEqual([null, null])
})

test.each([
  ['restricted:ban:forever', `Posting to others is closed for your account.${ALWAYS}`],
  ['post: community:terms', 'Please agree to the community guidelines first.'],
  ['switched_off:feature.dms.enabled', 'Direct messages are switched off for everyone right now. Try again later.'],
  ['switched_off:feature.new', 'New posts are switched off for everyone right now. Try again later.'],
  ['community:termsheet', null],
  ['community:locked', null],
])('whoever is refused by %s reads why', (message, sentence) => {
  expect(pauseWords({ message })).toBe(sentence)
})
