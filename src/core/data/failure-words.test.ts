import { type Failed, failed } from './answer'
import { failureWords, type OwnWords } from './failure-words'

const LIST = { 'todo:limit': 'The list is full.', '23514': 'Too long.', taken: 'You have it.', otherwise: 'Not added.' }

test.each<[answer: Failed | { state: 'missing' }, own: OwnWords | undefined, sentence: RegExp]>([
  [failed('offline', 'fetch failed'), undefined, /^Not saved\. Check your connection/],
  [failed('offline', 'fetch failed'), LIST, /^Not added\.$/],
  [failed('refused', 'todo:limit', 'P0001'), LIST, /^The list is full\.$/],
  [failed('refused', 'new row violates check', '23514'), LIST, /^Too long\.$/],
  [failed('taken', 'duplicate key', '23505'), LIST, /^You have it\.$/],
  // Another try wouldn't help, whatever the network does.
  [failed('gone'), 'Check your connection.', /isn't here any more/],
  [failed('gone'), { gone: 'They left.' }, /^They left\.$/],
  // Somebody left, or deleted what it belongs to, while its page was open.
  [failed('refused', 'insert violates foreign key constraint', '23503'), LIST, /isn't here any more/],
  [failed('refused', 'new row violates row-level security policy', '42501'), 'Try again.', /isn't here any more/],
  [failed('refused', 'restricted:timeout:forever', 'P0001'), LIST, /^Posting to others is paused for now\./],
  [failed('refused', 'challenges:limit_today', 'P0001'), LIST, /Try again tomorrow\.$/],
  [{ state: 'missing' }, 'Not added.', /^Not added\.$/],
])('%j with %j', (answer, own, sentence) => {
  expect(failureWords(answer, own)).toMatch(sentence)
})
