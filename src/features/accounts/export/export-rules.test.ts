/*
 * Pins the wording shown while a copy is gathered and after it is saved, with singular and plural
 * for the parts left unread.
 */
import { gatheringText, savedText } from './export-rules'

test.each([
  [0, 'Saved to here.'],
  [
    1,
    'Saved to here. One part could not be read this time and is listed in the file; try again later for a full copy.',
  ],
  [
    3,
    'Saved to here. 3 parts could not be read this time and are listed in the file; try again later for a full copy.',
  ],
])('with %s parts unread', (unread, text) => {
  expect(savedText('here', unread)).toBe(text)
})

// 1 / 56 is 1.79 %, which rounds to 2.
test('the first of 56 steps is 2 %', () => {
  expect([gatheringText(1, 56), gatheringText(56, 56)]).toEqual([
    'Gathering your data, 2%',
    'Gathering your data, 100%',
  ])
})
