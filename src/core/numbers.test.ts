import {
  grouped,
  onlyDigits,
  onlyFigure,
  parseMeasure,
  parseMoney,
  parseNumber,
  parseWhole,
  plainDigits,
  withoutThousands,
} from './numbers'

test.each([
  [1234.5, '1,235'],
  [999, '999'],
  [-0.2, '0'],
  [-1234567, '-1,234,567'],
])('%d is written %s', (n, text) => {
  expect(grouped(n)).toBe(text)
})

test.each([
  ['Cairo', '٠١٢٣٤٥٦٧٨٩ ٧٢٫٥ ١٬٢٥٠', '0123456789 72.5 1,250'],
  ['Tehran', '۰۱۲۳۴۵۶۷۸۹', '0123456789'],
  ['Dhaka', '০১২৩৪৫৬৭৮৯', '0123456789'],
  ['Delhi', '०१२३४५६७८९', '0123456789'],
  ['Tokyo', '０１２３４５６７８９ ２３：３０ ７２．５ １，２５０ －５', '0123456789 23:30 72.5 1,250 -5'],
  ['anywhere', 'x² ½ 𝟙 12', 'x² ½ 𝟙 12'],
])('in %s %s is %s', (_, typed, plain) => {
  expect(plainDigits(typed)).toBe(plain)
})

test('what fields take of what is typed into them', () => {
  expect([onlyDigits('١٢ ٣٤-५६'), onlyFigure('৭২،৫ kg'), onlyFigure('７２．５')]).toEqual(['123456', '72,5', '72.5'])
})

test.each<[where: string, typed: string, whole: number | null]>([
  ['Berlin', '8.420', 8420],
  ['Berlin', '1.234.567', 1_234_567],
  ['Berlin', '12 000 Schritte', 12_000],
  ['Zurich', "8'420", 8420],
  ['New York', '8,420 steps', 8420],
  ['Cairo', '٨٬٤٢٠', 8420],
  ['Cairo', '٨٤٢٠', 8420],
  ['Dhaka', '৮,৪২০', 8420],
  ['Delhi', '1,00,000', 100_000],
  ['Delhi', '१२,३४,५६७', 1_234_567],
  ['Tokyo', '８，４２０', 8420],
  ['anywhere', '72,5', 73],
  ['anywhere', '0', 0],
  ['anywhere', '-5', null],
  ['anywhere', '7 30', null],
  ['anywhere', '10-12', null],
  ['anywhere', '1½', null],
  ['anywhere', 'some', null],
  ['anywhere', ' ', null],
])('whole things in %s: %s', (_, typed, whole) => {
  expect(parseWhole(typed)).toBe(whole)
})

test.each<[where: string, typed: string, decimals: number, amount: number | null]>([
  ['Berlin', '12,50', 2, 12.5],
  ['Berlin', '1.250,50', 2, 1250.5],
  ['Berlin', '1.234.567', 2, 1_234_567],
  ['Berlin', '1.250', 2, null],
  ['Zurich', '1’250.50', 2, 1250.5],
  ['New York', '12.5', 2, 12.5],
  ['New York', '1,250', 2, 1250],
  ['New York', '1,250.50', 2, 1250.5],
  ['New York', '12.505', 2, null],
  ['Cairo', '١٢٫٥', 2, 12.5],
  ['Cairo', '١٬٢٥٠٫٥٠', 2, 1250.5],
  ['Dhaka', '১,৫০,০০০', 2, 150_000],
  ['Delhi', '१२.५०', 2, 12.5],
  ['Tokyo', '１，２５０', 0, 1250],
  ['Tokyo', '12.5', 0, null],
  ['anywhere', '0,500', 2, null],
  ['anywhere', '12 50', 2, null],
  ['anywhere', '1,2,3', 2, null],
  ['anywhere', '1,234.567,890', 2, null],
  ['anywhere', '-5', 2, null],
  ['anywhere', '', 2, null],
])('money in %s: %s with %d decimals', (_, typed, decimals, amount) => {
  expect(parseMoney(typed, decimals)).toBe(amount)
})

test.each<[where: string, typed: string, weight: number | null, distance: number | null, pages: number | null]>([
  ['Berlin', '72,5', 72.5, 72.5, 72.5],
  ['Berlin', '42,195', 42.195, 42.195, 42_195],
  ['Berlin', '1.000', 1, 1000, 1000],
  ['Berlin', '1.234,5', 1234.5, 1234.5, 1234.5],
  ['New York', '1,250', 1.25, 1.25, 1250],
  ['New York', '10,000', 10, 10_000, 10_000],
  ['New York', '1,250.5', 1250.5, 1250.5, 1250.5],
  ['Cairo', '٧٢٫٥', 72.5, 72.5, 72.5],
  ['Cairo', '٧٢،٥', 72.5, 72.5, 72.5],
  ['Dhaka', '৭০', 70, 70, 70],
  ['Delhi', '७२.५', 72.5, 72.5, 72.5],
  ['Tokyo', '７２．５', 72.5, 72.5, 72.5],
  ['anywhere', '0.500', 0.5, 0.5, 0.5],
  ['anywhere', '.5', 0.5, 0.5, 0.5],
  ['anywhere', '3, 5', 3.5, 3.5, 3.5],
  ['Cairo, pasted', '\u200F٧٢٫٥\u200F', 72.5, 72.5, 72.5],
  ['anywhere', '72.5 kg', 72.5, null, null],
  ['anywhere, pasted', 'Weight: 72.5 kg', 72.5, null, null],
  ['anywhere', '~.5', 0.5, null, null],
  ['anywhere', ', 5 l', 0.5, null, null],
  ['anywhere', 'ca.70', null, null, null],
  ['anywhere', '\u2212 5 kg', null, null, null],
  ['anywhere', '5’11', null, null, null],
  ['anywhere', '1e3', null, null, null],
  ['anywhere', '.', null, null, null],
])('measures in %s: %s', (_, typed, ...read) => {
  expect([parseNumber(typed), parseMeasure(typed), parseMeasure(typed, true)]).toEqual(read)
})

test('a number with its unit, of what nobody counts in thousandths', () => {
  const typed = ['1,250 min', '1.250', '12.5 min', '2,5']
  expect(typed.map((text) => parseNumber(text, true))).toEqual([1250, 1250, 12.5, 2.5])
})

test('what is no metric figure is none', () => {
  const typed = [
    '160lbs',
    '160 lb',
    '11 st 4',
    '64 fl oz',
    '3 miles',
    '850 kJ',
    '5 ft 11',
    '30 min',
    '2 steps',
    '72 kg',
  ]
  expect(typed.map((text) => parseNumber(text))).toEqual([null, null, null, null, null, null, null, 30, 2, 72])
})

test('marks between thousands go, and nothing else', () => {
  const typed = ['2.000', '2,000', '२,०००', '2200.5', '-1', '1,234.5', 'two']
  expect(typed.map(withoutThousands)).toEqual(['2000', '2000', '2000', '2200.5', '-1', '1234.5', 'two'])
})
