import { readPage } from './klipy'
import { encodeRich, parseRich, richPreview, shapeOf } from './rich-media'

const URL = 'https://static3.klipy.com/ii/a:b/cat.webp?x=1'
const gif = (change: Partial<Record<'kind' | 'slug' | 'size' | 'url', string>> = {}) => {
  const { kind, slug, size, url } = { kind: 'gif', slug: 'cat-Nap-1', size: '480x270', url: URL, ...change }
  return `${kind}:klipy:${slug}:${size}:${url}`
}

test('reads what it writes', () => {
  const item = { kind: 'gif', provider: 'klipy', slug: 'cat-Nap-1', width: 479.5, height: 270.2, url: URL } as const
  expect(encodeRich(item)).toBe(gif())
  expect(parseRich(gif())).toEqual({ ...item, width: 480, height: 270 })
  expect(parseRich('sticker:noto:1f525')).toEqual({ kind: 'sticker', provider: 'noto', code: '1f525' })
  expect(parseRich(gif({ size: '0480x0' }))).toMatchObject({ width: 480, height: 0 })
})

test.each([
  ['a sticker the app does not have', 'sticker:noto:1f600'],
  ['a sticker with more behind it', 'sticker:noto:1f525:x'],
  ['a name of an object’s own', 'sticker:noto:constructor'],
  ['another provider', 'gif:other:x:1x1:https://static.klipy.com/a'],
  ['nothing but its kind', 'gif:'],
  ['a slug with other characters', gif({ slug: 'a_b' })],
  ['a slug that is too long', gif({ slug: 'a'.repeat(121) })],
  ['a size of five digits', gif({ size: '10000x1' })],
  ['an open connection', gif({ url: URL.replace('https', 'http') })],
  ['another host', gif({ url: 'https://static.klipy.com.example.com/a.webp' })],
  ['another host behind a name', gif({ url: 'https://static.klipy.com@example.com/a.webp' })],
  ['a port', gif({ url: 'https://static.klipy.com:8443/a.webp' })],
  ['a host alone', gif({ url: 'https://static.klipy.com/' })],
  ['a space', gif({ url: `${URL} x` })],
])('cannot show %s, and says that it was one', (_, value) => {
  expect(parseRich(value)).toBeNull()
  expect(richPreview(value)).toBe('Sticker')
})

test.each([
  [480, 270, 480 / 270],
  [480, 0, 1],
  [1, 9999, 1 / 3],
  [9999, 1, 4],
])('a picture of %s by %s is as wide to its height as one can look at', (width, height, shape) => {
  expect(shapeOf({ width, height })).toBe(shape)
})

test('leaves stored files alone', () => {
  for (const value of ['', null, undefined, 'GIF:klipy:x', 'people/1/gif:.jpg']) expect(richPreview(value)).toBeNull()
  expect(richPreview(gif())).toBe('GIF')
})

test('keeps the results it can preview and send, smallest first to preview', () => {
  const at = (name: string, width: unknown = 100) => ({ url: `https://static.klipy.com/${name}`, width, height: 50 })
  const page = readPage({
    data: {
      has_next: 'true',
      data: [
        {
          slug: 'one',
          title: 'One',
          file: { sm: { gif: at('sm.gif'), webp: at('sm.webp', 0) }, md: { gif: at('md') } },
        },
        { slug: 'only-large', file: { hd: { webp: at('hd') } } },
        { slug: 'elsewhere', file: { sm: { webp: { url: 'https://example.com/a' } }, hd: { webp: at('hd') } } },
        { slug: 7, file: { sm: { webp: at('sm') } } },
        null,
      ],
    },
  })
  expect(page).toEqual({
    hasNext: false,
    items: [
      {
        slug: 'one',
        title: 'One',
        preview: { ...at('sm.webp'), width: 200 },
        send: at('md'),
      },
    ],
  })
  expect(readPage({ data: [] })).toBeNull()
})
