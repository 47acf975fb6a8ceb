import { bothLines } from './both-lines'

test.each([
  ['a line over the one that it began with', 'Dry chin', 'Dry', 'Dry', 'Dry chin'],
  ['one beside what another phone wrote', 'Windy', 'New scarf', null, 'New scarf\nWindy'],
  ['one that was stored though nobody heard of it', 'Windy', 'New scarf\nWindy', null, 'New scarf\nWindy'],
  ['a word that only begins like another', 'Red', 'Redness', null, 'Redness\nRed'],
  ['a line taken away, and one that came meanwhile', null, 'New scarf', 'Dry', 'New scarf'],
])('%s', (_, mine, theirs, over, both) => expect(bothLines(mine, theirs, over)).toBe(both))
