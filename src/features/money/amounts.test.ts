import {
  amountProblem,
  amountText,
  CURRENCIES,
  currencyOf,
  formatMoney,
  MAX_MINOR,
  maskedMoney,
  parseAmount,
} from './amounts'

test.each<[typed: string, code: string, minor: number | null]>([
  ['12.5', 'USD', 1250],
  ['12,5', 'USD', 1250],
  ['1,250', 'PKR', 125000],
  ['1,234,567', 'USD', 123456700],
  ['1,250.50', 'USD', 125050],
  ['1.250,50', 'EUR', 125050],
  ['1.234.567', 'EUR', 123456700],
  ['1.250', 'EUR', null],
  ['1.250', 'JPY', null],
  ['1,50,000', 'INR', 15000000],
  ['০', 'BDT', null],
  ['৪৫০', 'BDT', 45000],
  ['１，２５０', 'JPY', 1250],
  ['0.29', 'USD', 29],
  ['5,', 'USD', 500],
  [' 1 000 ', 'USD', 100000],
  ['٥٠٠', 'PKR', 50000],
  ['۱۲٫۵', 'USD', 1250],
  ['۱٬۲۵۰', 'PKR', 125000],
  ['0.00', 'USD', null],
  ['-5', 'USD', null],
  ['Rs 100', 'PKR', null],
  [',5', 'USD', null],
  ['12.', 'USD', null],
  ['1000000000', 'USD', MAX_MINOR],
  ['1000000000.01', 'USD', null],
  ['100000000000', 'JPY', MAX_MINOR],
  ['1,5', 'JPY', null],
  ['12', 'xyz', 1200],
])('%s in %s', (typed, code, minor) => {
  expect(parseAmount(typed, code)).toBe(minor)
})

test('says what is wrong with a typed amount', () => {
  const problems = ['  ', '12.50', 'abc', '0', '12.505', '2000000000', '1,000,000,000.50'].map((typed) =>
    amountProblem(typed, 'USD'),
  )
  expect(problems).toEqual(['empty', null, 'invalid', 'invalid', 'invalid', 'too_large', 'too_large'])
})

test('writes amounts, and reads each of them back', () => {
  expect([
    formatMoney(125000, 'PKR'),
    formatMoney(1205, 'USD'),
    formatMoney(-1250, 'PKR'),
    formatMoney(123456789, 'JPY'),
    formatMoney(150, 'aed'),
    formatMoney(1250, ''),
    formatMoney(MAX_MINOR, 'USD'),
    maskedMoney('PKR'),
    maskedMoney('USD'),
  ]).toEqual([
    'Rs 1,250',
    '$12.05',
    '-Rs 12.50',
    '¥123,456,789',
    'AED 1.50',
    'USD 12.50',
    '$1,000,000,000',
    'Rs ••••',
    '$••••',
  ])
  for (const code of ['USD', 'JPY']) {
    for (const minor of [1, 5, 10, 99, 100, 1205, 125050, MAX_MINOR]) {
      expect(parseAmount(amountText(minor, code), code)).toBe(minor)
    }
  }
})

test('no currency ever changes its decimals: stored amounts would change a hundredfold', () => {
  expect(CURRENCIES.filter(({ decimals }) => decimals !== 2).map(({ code }) => code)).toEqual(['JPY'])
  expect(currencyOf('xyz').decimals).toBe(2)
})
