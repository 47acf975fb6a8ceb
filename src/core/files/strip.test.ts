import sharp, { type Sharp } from 'sharp'
import { cleanPhotoBytes } from './photos'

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
}
const bytesOf = async (picture: Sharp) => Uint8Array.from(await picture.toBuffer())
const has = (bytes: Uint8Array, text: string) => Buffer.from(bytes).includes(text)

describe.each(['png', 'webp'] as const)('%s', (format) => {
  test.each([1, 6])(
    'loses notes and places, and still stands as it was taken (orientation %i)',
    async (orientation) => {
      const before = await bytesOf(FORMATS[format](orientation))
      expect(has(before, 'Camera of Ann')).toBe(true)
      const after = cleanPhotoBytes(Uint8Array.from([...before, ...Buffer.from('Ann after the end')]))
      expect(has(after, 'Ann')).toBe(false)

      const [old, stripped] = await Promise.all([before, after].map((bytes) => sharp(Buffer.from(bytes)).metadata()))
      expect([old?.xmp?.length, stripped?.xmp]).toEqual([expect.any(Number), undefined])
      expect(stripped?.exif?.length ?? 0).toBeLessThan(40)
      expect(stripped?.orientation ?? 1).toBe(orientation)
      expect(stripped?.icc).toEqual(old?.icc)
      const points = (bytes: Uint8Array) => sharp(Buffer.from(bytes)).autoOrient().raw().toBuffer()
      expect(await points(after)).toEqual(await points(before))
    },
  )

  test('comes back as it is when it was cut off anywhere', async () => {
    const whole = await bytesOf(FORMATS[format](6))
    for (let length = 0; length < whole.length; length += 1) {
      const cut = whole.slice(0, length)
      expect(cleanPhotoBytes(cut)).toBe(cut)
    }
  })
})
