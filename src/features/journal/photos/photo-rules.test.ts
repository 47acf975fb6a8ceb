/*
 * Checks the pure photo rules with fixed values: fingerprints, the question where photos should
 * go, and the sentences told afterwards. Nothing here needs a backend or a clock.
 */
import { addedLine, countByDay, dayName, needsWhere, photoFingerprint, whereLine } from './photo-rules'

// A width of 0 stays in the text as "0", while null leaves an empty part. Without a time, 0 bytes
// count as unknown, so the last row gives null.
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
  // The later day comes first in the input but last in the line, which shows the sorting. Against
  // a page of 2025 both days get their year.
  const counts = countByDay(['2024-03-06', '2024-03-05', '2024-03-05', '2024-03-05'])
  expect(whereLine(counts, '2024-03-06')).toBe('3 from 5 March, 1 from 6 March')
  expect(whereLine(counts, '2025-03-06')).toBe('3 from 5 March 2024, 1 from 6 March 2024')
  expect(dayName('2024-03-05', true)).toBe('5 March 2024')
})

// Each row names only the counts that matter; the rest are filled with zeros below, and a zero
// gives no sentence.
test.each([
  [{}, ''],
  [{ added: 2, failed: 1 }, '2 photos added. 1 did not upload. Try again.'],
  [{ added: 1, already: 1, full: 1 }, '1 photo added. 1 was already on its day. 1 did not fit: a day holds 24 photos.'],
  [{ already: 3, failed: 2 }, '3 were already on their days. 2 did not upload. Try again.'],
])('%j is told as "%s"', (counts, line) => {
  expect(addedLine({ added: 0, already: 0, full: 0, failed: 0, offline: false, ...counts })).toBe(line)
})
