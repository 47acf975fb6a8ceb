/*
 * Pins down how a typed expiry becomes a stored day and comes back as text, and what is left of a
 * form when it is stored.
 */
import type { SkinProduct } from '../records'
import { emptyForm, formOf, parseExpiry, wordsOf } from './form-rules'

// 2027-04-30 comes back as 2027-04, because both texts are stored as the same day.
test.each([
  ['2027-05', '2027-05-31', '2027-05'],
  [' 2027-5 ', '2027-05-31', '2027-05'],
  ['２０２７－０５', '2027-05-31', '2027-05'],
  ['2024-02', '2024-02-29', '2024-02'],
  ['2027-5-3', '2027-05-03', '2027-05-03'],
  ['2027-04-30', '2027-04-30', '2027-04'],
  ['2100-12', '2100-12-31', '2100-12'],
])('"%s" is %s, and shows again as %s', (typed, day, shown) => {
  expect(parseExpiry(typed)).toBe(day)
  expect(formOf({ expiresOn: day } as SkinProduct).expiry).toBe(shown)
})

// 1999-12 and 2101-01 lie one month outside the accepted years, 2000 to 2100.
test.each([
  '2023-02-29',
  '2027-13',
  '2027-00',
  '1999-12',
  '2101-01',
  '2027-05-00',
  '2027-05-32',
  '05/2027',
  'May 2027',
  '2027-',
])('"%s" is no date', (typed) => expect(parseExpiry(typed)).toBeUndefined())

test('a wish is stored without a jar, whatever was typed of one', () => {
  const form = { ...emptyForm(true), name: 'Balm', openedOn: '2026-03-01', paoMonths: 6, expiry: 'soon' }
  expect(wordsOf(form, true)).toMatchObject({ category: 'other', openedOn: null, paoMonths: null, expiresOn: null })
  expect(wordsOf({ expiry: ' ' }, false)).toEqual({ expiresOn: null })
})
