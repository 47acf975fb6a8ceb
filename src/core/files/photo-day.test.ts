/*
 * Checks which day and moment a photo gets from its camera's notes. The table hands raw notes to
 * `exifPhotoDate` with a fixed `now`, so that no case depends on the day of the run, and the last
 * test takes `photoDay` down its other way, where there are no notes.
 */
import { exifPhotoDate, photoDay } from './photo-day'

/**
 * Months count from zero, so this is 10 March 2024, and 11 March is the latest day accepted.
 */
const now = new Date(2024, 2, 10, 15)
/**
 * Without a usable offset the moment is read in the running machine's time zone, so the expected
 * one is built likewise.
 */
const local = (...parts: [number, number, number, number, number]) => new Date(...parts).toISOString()

// The offset moves only the moment: 23:10 at +05:30 is 17:40 UTC, at -0530 it is 04:40 UTC of the
// next day, and both stay on 5 March.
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
