/*
 * Builds small JPEG files byte by byte and checks what `stripJpegMetadata` keeps, drops or refuses
 * to touch. The helpers nest: `exif` makes a block of notes, `segment` puts a marker and a length
 * before it, and `photo` sets segments between the start and the picture's data. Expected results
 * come from the same helpers, so a wrong byte in one can change both sides of a comparison.
 */
import { exifOrientation } from './exif'
import { isJpeg, stripJpegMetadata } from './jpeg'

const text = (words: string) => [...words].map((letter) => letter.charCodeAt(0))
/**
 * The length is written high byte first and counts its own two bytes: three bytes of payload give
 * 0, 5.
 */
const segment = (marker: number, ...payload: number[]) => [
  0xff,
  marker,
  (payload.length + 2) >> 8,
  (payload.length + 2) & 255,
  ...payload,
]

/** An Exif block with the given entries; `offset` is where it says that they stand. */
function exif(order: 'II' | 'MM', entries: [tag: number, value: number][], offset = 8, count = entries.length) {
  const two = (n: number) => (order === 'II' ? [n & 255, n >> 8] : [n >> 8, n & 255])
  const four = (n: number) =>
    order === 'II' ? [...two(n & 0xffff), ...two(n >>> 16)] : [...two(n >>> 16), ...two(n & 0xffff)]
  // An entry takes 12 bytes: tag, type 3 for a 16-bit number, a count of one, and a field of four
  // bytes. The value fills the field's first two in either byte order, hence the zeros behind it.
  const rows = entries.flatMap(([tag, value]) => [...two(tag), ...two(3), ...four(1), ...two(value), 0, 0])
  return [...text('Exif'), 0, 0, ...text(order), ...two(42), ...four(offset), ...two(count), ...rows, ...four(0)]
}

const SOI = [0xff, 0xd8]
const JFIF = segment(0xe0, ...text('JFIF'), 0)
const TABLES = segment(0xdb, 1, 2, 3)
const GPS = segment(0xe1, ...text('http://ns.adobe.com/xap/1.0/ place: home'))
const NOTE = segment(0xfe, ...text('taken at home'))
const PHOTOSHOP = segment(0xed, ...text('Photoshop 3.0'))
// Within the picture's own data a marker's first byte has a zero behind it, or a place to begin again.
const SCAN = [...segment(0xda, 1), 7, 0xff, 0, 0xd9, 0xff, 0xd3, 9]
const END = [0xff, 0xd9]
const PICTURE = [...SCAN, ...END]
/**
 * Big-endian with a single entry, byte for byte what the stripping writes itself. It can therefore
 * stand in the input as well as in the expected result, also for a little-endian original.
 */
const upright = (value: number) => segment(0xe1, ...exif('MM', [[0x0112, value]]))
const photo = (...segments: number[][]) => [...SOI, ...segments.flat(), ...PICTURE]

// Only orientations 2 to 8 are kept, so 1 and 9 vanish, and a block with 1 leaves the place to a
// later one. The offset 0xfffffff0 must be added without wrapping round to a place inside the
// file. The table between two scans holds 0xff 0xd9 as payload, which is jumped over by its length
// and must not end the photo. A cut within the picture still gives a cleaned photo, just without
// an end.
test.each<[name: string, before: number[], after: number[]]>([
  [
    'notes, places and comments go, the orientation stays',
    photo(
      JFIF,
      segment(
        0xe1,
        ...exif('MM', [
          [0x010f, 5],
          [0x0112, 6],
        ]),
      ),
      GPS,
      NOTE,
      PHOTOSHOP,
      TABLES,
    ),
    photo(JFIF, upright(6), TABLES),
  ],
  ['a little-endian block', photo(segment(0xe1, ...exif('II', [[0x0112, 8]]))), photo(upright(8))],
  ['an upright photo needs no word of it', photo(upright(1), TABLES), photo(TABLES)],
  ['an orientation that there is not', photo(upright(9), TABLES), photo(TABLES)],
  ['two blocks: the first counts', photo(upright(3), upright(6)), photo(upright(3))],
  ['the first usable of two', photo(upright(1), upright(6)), photo(upright(6))],
  ['fill bytes', photo([0xff, 0xff], JFIF, [0xff], NOTE), photo(JFIF)],
  [
    'markers without a length',
    photo([0xff, 0x01], NOTE, [0xff, 0xd3], TABLES),
    photo([0xff, 0x01], [0xff, 0xd3], TABLES),
  ],
  ['a photo nested in a note', photo(segment(0xe1, ...photo(upright(6)))), photo()],
  ['entries said to stand outside the block', photo(segment(0xe1, ...exif('II', [[0x0112, 6]], 0xfffffff0))), photo()],
  [
    'entries said to stand in the next block',
    photo(segment(0xe1, ...exif('MM', [], 22)), upright(6)),
    photo(upright(6)),
  ],
  ['more entries than there are', photo(segment(0xe1, ...exif('MM', [[1, 1]], 8, 0xffff))), photo()],
  ['an empty note', photo(segment(0xe1), segment(0xfe)), photo()],
  ['where a photo comes from', photo(segment(0xeb, ...text('JP'), 0, 1), TABLES), photo(TABLES)],
  ['what follows the end', [...photo(TABLES), ...photo(upright(6), GPS)], photo(TABLES)],
  ['a list of the pictures that follow', photo(segment(0xe2, ...text('MPF'), 0, 1), TABLES), photo(TABLES)],
  [
    'a table between two scans that looks like the end, and a note there',
    photo(SCAN, segment(0xc4, ...END, 1), NOTE, GPS),
    photo(SCAN, segment(0xc4, ...END, 1)),
  ],
  ['cut off within the picture', [...SOI, ...NOTE, ...SCAN], [...SOI, ...SCAN]],
])('%s', (_name, before, after) => {
  expect([...stripJpegMetadata(Uint8Array.from(before))]).toEqual(after)
})

test.each<[name: string, bytes: number[]]>([
  ['nothing', []],
  ['a PNG', [0x89, 0x50, 0x4e, 0x47, 13, 10, 26, 10]],
  ['a start and an end', [...SOI, 0xff, 0xd9]],
  ['a photo without notes', photo(JFIF, TABLES)],
  ['a length that runs past the end', [...SOI, ...NOTE, 0xff, 0xe1, 0xff, 0xff, 1, 2, 3]],
  ['a length below its own two bytes', [...SOI, ...NOTE, 0xff, 0xe1, 0, 1, ...PICTURE]],
  ['something else where a marker should stand', [...SOI, ...NOTE, 0, ...PICTURE]],
  ['fill bytes to the end', [...SOI, ...Array(50).fill(0xff)]],
])('%s comes back as it is', (_name, bytes) => {
  const given = Uint8Array.from(bytes)
  // Equal bytes are all that can be asked here: the photo without notes is walked to its end and
  // joined into a new array.
  expect(stripJpegMetadata(given)).toEqual(Uint8Array.from(bytes))
})

test('a photo cut off anywhere in its notes comes back as it is', () => {
  const whole = photo(JFIF, upright(6), GPS, NOTE, TABLES)
  // The last cut leaves four of the five bytes of the scan's segment. With the fifth the segment
  // would be whole, and the rest would count as a picture cut off, which is cleaned and not handed
  // back.
  for (let length = 0; length < whole.length - PICTURE.length + 5; length += 1) {
    const cut = Uint8Array.from(whole.slice(0, length))
    // It must be the very same array, since `cleanPhoto` compares by identity to learn that
    // stripping gave up.
    expect(stripJpegMetadata(cut)).toBe(cut)
  }
})

test('reads stay within the given bytes, also of a view into a larger buffer', () => {
  const block = exif('MM', [[0x0112, 6]])
  // Three bytes lie before the view, so a reader that forgot `byteOffset` would start at the
  // nines.
  const bytes = Uint8Array.from([9, 9, 9, ...block, 9]).subarray(3)
  expect(exifOrientation(bytes, 0, block.length)).toBe(6)
  // The block has 32 bytes, and its last four, the offset of a next directory, are not needed. The
  // entry ends at 28, so each end up to 27 must give null.
  for (let end = 0; end < block.length - 4; end += 1) expect(exifOrientation(bytes, 0, end)).toBeNull()
  expect(isJpeg(bytes)).toBe(false)
})
