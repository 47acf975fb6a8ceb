import { channelProblem, toChannelName } from './channel-rules'

test.each([
  ['  Our Plans! ', 'our-plans'],
  ['---', ''],
  ['abcdefghijklmnopqrstuvw xyz', 'abcdefghijklmnopqrstuvw'],
  ['Été à la mer', 't-la-mer'],
])('"%s" becomes the channel "%s"', (typed, name) => {
  expect(toChannelName(typed)).toBe(name)
})

test.each([
  ['!!!', 'Give the channel a name using letters or numbers.'],
  ['Everyone', 'That name is reserved. Pick another.'],
  ['Plans', 'There is already a channel called plans.'],
  ['Wins', null],
])('a new channel "%s": %s', (typed, problem) => {
  expect(channelProblem(typed, ['general', 'plans'])).toBe(problem)
})
