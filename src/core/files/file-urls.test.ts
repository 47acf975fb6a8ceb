/*
 * Checks what can be told of a file from its address or name alone: its ending, its kind, its
 * shown name and its size in words. Names are also sent through `pathWithName` and read back with
 * `fileNameFromUrl`, which must undo each other.
 */
import {
  fileExtension,
  fileKind,
  fileNameFromUrl,
  imageExtension,
  isAudioUrl,
  isImageUrl,
  pathWithName,
  sizeWords,
} from './file-urls'

test.each([
  ['file:///cache/IMG_1.JPG', 'jpg'],
  ['file:///cache/a.png?x=1.5', 'png'],
  ['file:///cache/a.webp?v', 'webp'],
  ['file:///cache/a.', 'jpg'],
  ['data:image/png;base64,iVBO', 'png'],
  ['blob:http://127.0.0.1:80/a/b', 'jpg'],
])('a photo at %s is stored as %s', (uri, extension) => {
  expect(imageExtension(uri)).toBe(extension)
})

// A point in first place begins a name and no ending. In `a.t/../x` the text after the last point
// is `/x`, which loses its slash.
test.each([
  ['Report.PDF', 'pdf'],
  ['.profile', 'bin'],
  ['notes', 'bin'],
  ['a.t/../x', 'x'],
])('a file named %s is stored as %s', (name, extension) => {
  expect(fileExtension(name)).toBe(extension)
})

test.each([
  ['https://x/a.png?token=1', true, false, 'file', 'a.png'],
  ['https://x/a.png.txt', false, false, 'text', 'a.png.txt'],
  ['https://x/a%20b.DOCX?x=.pdf', false, false, 'doc', 'a b.DOCX'],
  ['https://x/note.webm', false, true, 'video', 'note.webm'],
  ['https://x/1766550000000-12.clip_2Ewebm.webm?token=1', false, false, 'video', 'clip.webm'],
  ['https://x/%E0%A4%A', false, false, 'file', 'file'],
])('%s', (url, image, audio, kind, name) => {
  expect([isImageUrl(url), isAudioUrl(url), fileKind(url), fileNameFromUrl(url)]).toEqual([image, audio, kind, name])
})

test.each([
  ['My list (2).txt', 'My list (2).txt'],
  ['خریداری_ü.PDF', 'خریداری_ü.PDF'],
  ['notes', 'notes'],
  [`${'a'.repeat(300)}.pdf`, `${'a'.repeat(76)}.pdf`],
  ['bill\u202efdp.exe', 'billfdp.exe'],
])('a file sent as %s keeps its name, also when it is forwarded', (name, shown) => {
  const path = pathWithName('1766550000000-12', name)
  expect(path).toMatch(/^[a-zA-Z0-9_.-]+$/)
  expect(fileNameFromUrl(`https://x/object/sign/${path}?token=1`)).toBe(shown)
  // Each forwarding puts another stamp in front without a point, so the name is still the second
  // of three parts.
  expect(fileNameFromUrl(`ann/fwd-1766550000001-3-fwd-1766550000002-4-${path}`)).toBe(shown)
})

test('how large a file is', () => {
  // 100 bytes round to 0 KB and are raised to 1, and 3.0 loses its zero.
  expect([100, 1500, 2.5 * 1_048_576, 3 * 1_048_576].map(sizeWords)).toEqual(['1 KB', '1 KB', '2.5 MB', '3 MB'])
})
