import { previewOf } from './preview'

test.each([
  [' Hello ', null, 'Hello'],
  ['', 'a/b.m4a', '🎤 Voice note'],
  [null, 'a/b.MP4', '🎬 Video'],
  [null, 'a/b.heic?x=1', '📷 Photo'],
  [null, 'a/b.pdf', '📎 File'],
  [null, 'sticker:noto:1f600', 'Sticker'],
  [' ', null, null],
])('a message of %p with %p reads %p in the list', (words, media, line) => {
  expect(previewOf(words, media)).toBe(line)
})
