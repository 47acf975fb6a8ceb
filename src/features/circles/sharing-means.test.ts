import { sharingMeans } from './sharing-means'

test.each([
  [
    6,
    1282,
    '6 other people can then read all 1,282 entries you keep private, however old, and those still to come. So can anyone who joins later.',
  ],
  [
    1,
    1,
    '1 other person can then read the entry you keep private, and those still to come. So can anyone who joins later.',
  ],
  [0, 0, 'Whoever joins this circle can then read every entry you keep private from now on.'],
  [
    null,
    null,
    'Everyone in this circle can then read all entries you keep private, however old, and those still to come. So can anyone who joins later.',
  ],
])('to %p others and of %p private entries sharing means what it says', (others, pages, words) =>
  expect(sharingMeans(others, pages)).toBe(words),
)
