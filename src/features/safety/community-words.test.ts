import { communityProblem } from './community-words'

test.each([
  ['community:slow_mode:30', 'You can post again in 30 seconds.'],
  ['community:slow_mode:90', 'You can post again in 2 min.'],
  ['community:slow_mode:0', 'You can post again in 1 min.'],
  ['community:slow_mode:-5', 'You can post again in 1 second.'],
  ['P0001 community:slow_mode', 'You can post again in 1 min.'],
  ['community:timeout', 'Posting here is paused for now.'],
  ['community:timeout:2026-03-10T09:00:00Z', 'You can post here again on Tue, Mar 10.'],
  ['community:locked: sorry', 'Replies are closed on this post.'],
  ['media_not_yours community:locked', "That file can't be sent from here."],
  [
    'community:locked restricted:ban',
    'Posting to others is closed for your account. Your journal and everything private still work.',
  ],
  ['community:LOCKED', 'Not posted.'],
  ['community:constructor', 'Not posted.'],
  [null, 'Not posted.'],
])('%s', (message, sentence) => expect(communityProblem({ message }, 'Not posted.')).toBe(sentence))
