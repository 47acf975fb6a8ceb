import {
  addedLine,
  countByDay,
  dayName,
  exifPhotoDate,
  needsWhere,
  photoDay,
  photoFingerprint,
  whereLine,
} from './photo-rules'

const now = new Date(2024, 2, 10, 15)
const local = (...parts: [number, number, number, number, number]) => new Date(...parts).toISOString()

test.each([
  [
    'its own clock and offset',
    { DateTimeOriginal: '2024:03:05 23:10:00', OffsetTimeOriginal: '+05:30' },
    ['2024-03-05', '2024-03-05T17:40:00.000Z'],
  ],
  [
    'an offset without a colon, west',
    { DateTimeOriginal: '2024:03:05 23:10:00', OffsetTimeOriginal: '-0530' },
    ['2024-03-05', '2024-03-06T04:40:00.000Z'],
  ],
  [
    'an offset that is none',
    { DateTimeOriginal: '2024:03:05 23:10:00', OffsetTimeOriginal: '+5:30' },
    ['2024-03-05', local(2024, 2, 5, 23, 10)],
  ],
  ['a T and no seconds', { DateTimeOriginal: '2024:03:05T07:01' }, ['2024-03-05', local(2024, 2, 5, 7, 1)]],
  [
    'the nested notes',
    { '{Exif}': { DateTimeOriginal: '2024:03:05 07:01:00' } },
    ['2024-03-05', local(2024, 2, 5, 7, 1)],
  ],
  ['tomorrow', { DateTimeOriginal: '2024:03:11 01:00:00' }, ['2024-03-11', local(2024, 2, 11, 1, 0)]],
  [
    'the second date, where the first is from the future',
    { DateTimeOriginal: '2031:01:01 00:00:00', DateTimeDigitized: '2024:03:05 07:01:00' },
    ['2024-03-05', local(2024, 2, 5, 7, 1)],
  ],
  ['no such day', { DateTimeOriginal: '2023:02:29 10:00:00' }, null],
  ['no such hour', { DateTimeOriginal: '2023:02:28 24:00:00' }, null],
  ['a camera that was never set', { DateTimeOriginal: '1980:01:01 00:00:00' }, null],
  ['a number in place of a text', { DateTimeOriginal: 20240305 }, null],
  ['nothing', null, null],
])('a photo is dated by %s', (_, notes, expected) => {
  const date = exifPhotoDate(notes, now)
  expect(date && [date.localDate, date.takenAt]).toEqual(expected)
})

test('a photo without a date goes on the chosen day', () => {
  expect(photoDay(null, '2024-03-09', now)).toEqual({ localDate: '2024-03-09', takenAt: null, dateSource: 'chosen' })
})

test.each([
  ['2024-03-05T08:12:00.000Z', 4032, 3024, 2345678, '2024-03-05T08:12:00.000Z|4032|3024|2345678'],
  [null, 4032, 3024, 2345678, '|4032|3024|2345678'],
  ['2024-03-05T08:12:00.000Z', 0, null, null, '2024-03-05T08:12:00.000Z|0||'],
  [null, 4032, 3024, 0, null],
])('fingerprint of %s, %s × %s, %s bytes', (takenAt, width, height, bytes, expected) => {
  expect(photoFingerprint(takenAt, width, height, bytes)).toBe(expected)
})

test('photos of other days than the chosen one ask where to go', () => {
  const on = (...days: string[]) => days.map((localDate) => ({ localDate }))
  expect(needsWhere(on('2024-03-05', '2024-03-05'), '2024-03-05')).toBe(false)
  expect(needsWhere(on('2024-03-05'), '2024-03-06')).toBe(true)
  expect(needsWhere(on('2024-03-05', '2024-03-06'), '2024-03-06')).toBe(true)
  const counts = countByDay(['2024-03-06', '2024-03-05', '2024-03-05', '2024-03-05'])
  expect(whereLine(counts)).toBe('3 from 5 March, 1 from 6 March')
  expect(dayName('2024-03-05', true)).toBe('5 March 2024')
})

test.each([
  [{}, ''],
  [{ added: 2, failed: 1 }, '2 photos added. 1 did not upload. Try again.'],
  [{ added: 1, already: 1, full: 1 }, '1 photo added. 1 was already on its day. 1 did not fit: a day holds 24 photos.'],
  [{ already: 3, failed: 2 }, '3 were already on their days. 2 did not upload. Try again.'],
])('%j is told as "%s"', (counts, line) => {
  expect(addedLine({ added: 0, already: 0, full: 0, failed: 0, offline: false, ...counts })).toBe(line)
})
