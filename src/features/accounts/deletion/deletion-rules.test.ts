import { isPhrase, outcomeOf } from './deletion-rules'

test.each([
  ['delete my account', true],
  ['  Delete MY account ', true],
  ['delete my account.', false],
  ['delete  my account', false],
  ['', false],
])('"%s" confirms: %s', (typed, confirms) => {
  expect(isPhrase(typed)).toBe(confirms)
})

test.each([
  ['reauth', 'reauth', 'reauth'],
  ['rows', 'nothing', 'nothing'],
  ['files', 'files', 'files'],
  ['not_signed_in', 'unsure', 'done'],
  ['constructor', 'unsure', 'unsure'],
  [null, 'unsure', 'unsure'],
])('refused with %s: first %s, then %s', (word, first, second) => {
  expect([outcomeOf(word, false), outcomeOf(word, true)]).toEqual([first, second])
})
