import { findDuplicate, titleKey } from './titles'

test.each([
  ['Spirited Away (2001)', 'spirited away'],
  ['Naruto Season 2', 'naruto'],
  ['Your Name. (2016) Movie', 'your name'],
  ['The Office', 'office'],
  ['Attack on Titan: The Movie', 'attack on titan the'],
  ['The', 'the'],
  ['A Book', 'book'],
  ['?!', null],
  [null, null],
  ['دیوان 2', 'دیوان 2'],
])('%j is compared as %j', (title, key) => {
  expect(titleKey(title)).toBe(key)
})

test('one thing stands on a shelf once, whatever its title adds', () => {
  const items = [
    { niche: 'anime', title: 'The Spirited Away' },
    { niche: 'poetry', title: 'کلیات 2' },
    { niche: 'poetry', title: '…' },
  ]
  expect(findDuplicate(items, 'anime', 'Spirited Away (2001)')).toBe(items[0])
  expect(findDuplicate(items, 'film', 'Spirited Away (2001)')).toBeNull()
  expect(findDuplicate(items, 'poetry', 'دیوان 2')).toBeNull()
  expect(findDuplicate(items, 'poetry', '!')).toBeNull()
})
