/*
 * Makes real pictures with `sharp`, loads them with names and places, and checks that `cleanPhoto`
 * takes these out while points, colours, orientation and movement stay. Damaged files check the
 * opposite rule: what can't be followed to its end comes back untouched. Most cases go through
 * `clean`, which puts empty bytes in place of a null, so that a refused picture fails the
 * comparison.
 */
import sharp, { type Sharp } from 'sharp'
import { cleanPhoto } from './clean-photo'
import type { Bytes } from './exif'

/** A picture of six points, each of its own colour, taken at home with the phone lying on its side. */
const taken = (orientation: number) =>
  sharp(Buffer.from([255, 0, 0, 0, 255, 0, 0, 0, 255, 90, 90, 0, 0, 90, 90, 90, 0, 90]), {
    raw: { width: 3, height: 2, channels: 3 },
  })
    .withExif({
      IFD0: { Make: 'Camera of Ann', Orientation: String(orientation) },
      IFD3: { GPSLatitude: '51/1 30/1 3230/100', GPSLatitudeRef: 'N' },
    })
    .withXmp('<x:xmpmeta xmlns:x="adobe:ns:meta/">Ann lives here</x:xmpmeta>')
    .withIccProfile('p3')

const FORMATS = {
  png: (orientation: number) => taken(orientation).withMetadata({ orientation, density: 144 }).png(),
  webp: (orientation: number) => taken(orientation).withMetadata({ orientation }).webp({ lossless: true }),
  // In several scans, with tables between them.
  jpg: (orientation: number) => taken(orientation).withMetadata({ orientation }).jpeg({ progressive: true }),
}
const bytesOf = async (picture: Sharp) => Uint8Array.from(await picture.toBuffer())
const has = (bytes: Uint8Array, text: string) => Buffer.from(bytes).includes(text)
const clean = async (bytes: Bytes) => (await cleanPhoto('', bytes)) ?? { bytes: Uint8Array.of(), extension: '' }

describe.each(['png', 'webp', 'jpg'] as const)('%s', (format) => {
  // 1 stands upright and needs no note; 6 is turned, so its orientation has to outlive the rest.
  test.each([1, 6])(
    'loses notes and places, and still stands as it was taken (orientation %i)',
    async (orientation) => {
      const before = await bytesOf(FORMATS[format](orientation))
      // Makes sure that the name was there at first, or its absence afterwards would prove
      // nothing.
      expect(has(before, 'Camera of Ann')).toBe(true)
      const { bytes: after, extension } = await clean(Uint8Array.from([...before, ...Buffer.from('Ann after the end')]))
      // One search for "Ann" covers the camera's note, the XMP text and the words after the end.
      expect([has(after, 'Ann'), extension]).toEqual([false, format])

      const [old, stripped] = await Promise.all([before, after].map((bytes) => sharp(Buffer.from(bytes)).metadata()))
      expect([old?.xmp?.length, stripped?.xmp]).toEqual([expect.any(Number), undefined])
      // The search can't see the coordinates, as they aren't text. This limit does: it leaves no
      // room for much beyond an orientation.
      expect(stripped?.exif?.length ?? 0).toBeLessThan(46)
      expect(stripped?.orientation ?? 1).toBe(orientation)
      expect(stripped?.icc).toEqual(old?.icc)
      // Turns the picture as its orientation says before comparing, so a lost orientation would
      // show up as moved points.
      const points = (bytes: Uint8Array) => sharp(Buffer.from(bytes)).autoOrient().raw().toBuffer()
      expect(await points(after)).toEqual(await points(before))
    },
  )
})

test.each(['png', 'webp'] as const)('a %s that was cut off anywhere comes back as it is', async (format) => {
  const whole = await bytesOf(FORMATS[format](6))
  // Twelve bytes are the least by which `isWebp` can know its format.
  for (let length = 12; length < whole.length; length += 1) {
    const cut = whole.slice(0, length)
    // `toBe` asks for the very same array; an equal copy would fail.
    expect((await clean(cut)).bytes).toBe(cut)
  }
})

test('a GIF loses its notes and goes on moving', async () => {
  const frames = Buffer.from([255, 0, 0, 0, 255, 0, 0, 0, 255, 90, 90, 0, 0, 90, 90, 90, 0, 90])
  // Six points in a column, cut every two, make three pictures, one for each delay.
  const moving = await sharp(frames, { raw: { width: 1, height: 6, channels: 3, pageHeight: 2 } })
    .gif({ delay: [100, 200, 300], loop: 3 })
    .toBuffer()
  // Before the first picture, which its timing introduces.
  const first = moving.indexOf(Buffer.from([0x21, 0xf9]))
  // A length byte and then the text; the 0 after the last block closes the note. The semicolon in
  // "at home;" is also the byte that ends a GIF, so a search for that byte alone would stop too
  // early.
  const block = (words: string) => [words.length, ...Buffer.from(words)]
  const noted = Uint8Array.from([
    ...moving.subarray(0, first),
    ...[0x21, 0xfe, ...block('Ann wrote this'), ...block('at home;'), 0],
    ...[0x21, 0xff, ...block('XMP DataXMP'), ...block('<GPS>Ann lives here</GPS>'), 0],
    ...moving.subarray(first),
    ...Buffer.from('Ann after the end'),
  ])
  const { bytes, extension } = await clean(noted)
  // Must equal the GIF from before the notes went in, byte for byte.
  expect([Buffer.from(bytes).equals(moving), extension]).toEqual([true, 'gif'])
  const { pages, delay, loop } = await sharp(bytes, { animated: true }).metadata()
  expect({ pages, delay, loop }).toEqual({ pages: 3, delay: [100, 200, 300], loop: 3 })
  // The words after the end take 17 bytes, so each of these cuts falls inside the GIF itself.
  for (let length = 6; length < noted.length - 18; length += 1) {
    const cut = noted.slice(0, length)
    expect((await clean(cut)).bytes).toBe(cut)
  }
})

test('what can neither be cleaned nor drawn goes nowhere', async () => {
  const heic = Buffer.from('\0\0\0\x18ftypheic\0\0\0\0mif1heic Ann lives here')
  // The address ends in "jpg", but the bytes are none. Null makes `uploadPhoto` answer `failed`
  // before anything is sent.
  expect(await cleanPhoto('file:///photo.jpg', Uint8Array.from(heic))).toBeNull()
})
