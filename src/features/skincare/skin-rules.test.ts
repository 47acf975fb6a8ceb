import { avoidHits, avoidLine, avoidTexts } from './avoid-rules'
import { checkinSentence, pairFacts, pairLine } from './checkin-rules'
import { layeringNotes, usualOrder } from './layering-rules'
import type { SkinProduct } from './records'
import { shelfLife, shelfText, testSpotLine } from './shelf-rules'

const product = (given: Partial<SkinProduct>): SkinProduct => ({
  id: 'p',
  name: 'Cream',
  brand: null,
  category: 'other',
  actives: [],
  openedOn: null,
  paoMonths: null,
  expiresOn: null,
  patchStartedOn: null,
  patchStatus: null,
  note: null,
  toTry: false,
  ingredients: null,
  photoPath: null,
  archivedAt: null,
  ...given,
})

const shelf = [
  product({ id: 'wash', category: 'cleanser' }),
  product({ id: 'retinol', category: 'serum', actives: ['retinoid', 'niacinamide'] }),
  product({ id: 'acid', category: 'toner', actives: ['aha', 'fragrance'] }),
  product({ id: 'cream', category: 'moisturiser', actives: ['niacinamide', 'fragrance'] }),
  product({ id: 'sun', category: 'sunscreen' }),
  product({ id: 'sun2', category: 'sunscreen' }),
  product({ id: 'lips', category: 'lip' }),
]
/** "retinol:1,3 acid" are two steps, the first on Monday and Wednesday. */
const steps = (written: string) =>
  written.split(' ').map((step, sortOrder) => {
    const [productId = '', days] = step.split(':')
    return { id: `${sortOrder}`, productId, sortOrder, days: days?.split(',').map(Number) ?? [], archivedAt: null }
  })

test.each<[part: string, written: string, notes: string[]]>([
  ['evening', 'retinol acid', ['pair:retinoid+aha 0,1']],
  ['evening', 'retinol:1 acid:4', []],
  ['morning', 'retinol:1 acid:4', ['order:night-actives 0,1']],
  ['evening', 'retinol cream acid', ['same:niacinamide 0,1', 'pair:retinoid+aha 0,2']],
  ['evening', 'retinol retinol', []],
  ['morning', 'sun cream', ['order:sunscreen-last 0']],
  ['morning', 'sun lips', []],
  ['morning', 'cream sun:1,2,3,4,5 sun2:0,6', []],
  ['morning', 'cream sun:1 wash:2', []],
  ['morning', 'gone sun', []],
])('a routine of the %s with %s', (part, written, notes) => {
  expect(layeringNotes(part, steps(written), shelf).map(({ key, stepIds }) => `${key} ${stepIds}`)).toEqual(notes)
})

test('the usual order moves only steps with a product, and the cleanser comes first', () => {
  const order = (written: string) =>
    usualOrder(steps(written), shelf)
      .map(({ productId }) => productId)
      .join(' ')
  expect(order('wash Serum Moisturise Sunscreen')).toBe('wash Serum Moisturise Sunscreen')
  expect(order('sun Wait cream wash Breathe retinol')).toBe('wash Wait retinol cream Breathe sun')
})

test.each<[given: Partial<SkinProduct>, today: string, line: string | undefined]>([
  [{ openedOn: '2025-01-31', paoMonths: 1 }, '2025-02-28', 'About a day left by its 1M on the jar'],
  [{ openedOn: '2025-01-31', paoMonths: 1 }, '2025-03-01', 'Past its 1M on the jar (Feb 2025)'],
  [
    { openedOn: '2025-03-10', paoMonths: 12, expiresOn: '2026-01-01' },
    '2025-06-01',
    'Good until about Jan 2026 by its printed date',
  ],
  [{ expiresOn: '2026-01-31' }, '2026-01-01', 'About 30 days left by its printed date'],
  [{ paoMonths: 12 }, '2026-01-01', undefined],
])('%j on %s', (given, today, line) => {
  expect(shelfLife(product(given), today)?.line).toBe(line)
})

test('a test spot counts its days', () => {
  const line = (today: string) => testSpotLine('2026-03-01', 'watching', today)
  expect([line('2026-02-27'), line('2026-03-10'), line('2026-03-11')]).toEqual([
    'Test spot, day 1 of 7 to 10',
    'Test spot, day 10 of 7 to 10',
    'Test spot, day 11. Time to note how it went',
  ])
})

test.each<[words: string[], given: Partial<SkinProduct>, line: string | null]>([
  [
    ['shea butter'],
    { ingredients: 'Butyrospermum Parkii (Shea) Butter' },
    "Your avoid list mentions shea butter. It's in the ingredients you typed.",
  ],
  ...[
    ['fragrance', 'Fragrance-free cream'],
    ['alcohol', 'Non-alcohol toner'],
    ['oil', 'Oil-control gel'],
    ['parabens', 'Sulfate- and parabens-free'],
    ['rose', 'Rosemary balm'],
    ['b', 'B12 serum'],
    ['polysorbate20', 'Polysorbate 80'],
    ['d-limonene', 'Vitamin D, Citral'],
  ].map(([word = '', name = '']): [string[], Partial<SkinProduct>, null] => [
    [word],
    { name, ingredients: name },
    null,
  ]),
  [['fragrance'], { name: 'Fragrance Free Cream' }, null],
  [
    ['Perfume'],
    { ingredients: 'Aqua, Parfum, Fragrance' },
    'Your avoid list mentions Perfume. The ingredients you typed say fragrance.',
  ],
  [
    ['parfum'],
    { ingredients: 'AQUA•GLYCERIN•PARFUM' },
    "Your avoid list mentions parfum. It's in the ingredients you typed.",
  ],
  [
    ['グリセリン'],
    { ingredients: '水、グリセリン' },
    "Your avoid list mentions グリセリン. It's in the ingredients you typed.",
  ],
  ...[
    ['linalool', 'Limonene*, Linalool†'],
    ['Parfum', 'AQUA, PARFUM™'],
    ['geraniol', 'Citral¹, Geraniol²'],
    ['citral', '‘Citral’+'],
    ["ti's oil", 'Ti’s Oil'],
    ['rosé', 'Rose\u0301 extract'],
    ['alpha isomethyl ionone', 'Alpha-Isomethyl Ionone'],
    ['bha', '2%BHA+AHA'],
    ['shea-butter', 'Butyrospermum Parkii (Shea) Butter'],
    ['limonene', 'Aqua, D-Limonene'],
    ['tocopherol', 'DL-Alpha-Tocopherol'],
    ['linalool', 'Linalool1, Citral12'],
    ['citral', 'Linalool1, Citral12'],
    ['Linalool1', 'Linalool'],
    ['Alpha-Isomethyl Ionone', 'Alpha Isomethyl Ionone'],
    ['hexanediol', '1,2-Hexanediol'],
    ['peg', 'PEG-40 Hydrogenated Castor Oil'],
    ['retinol', 'fragrance-free-retinol-serum'],
    ['zinc oxide', 'Non-nano-zinc oxide'],
  ].map(([word = '', ingredients = '']): [string[], Partial<SkinProduct>, string] => [
    [word],
    { ingredients },
    `Your avoid list mentions ${word}. It's in the ingredients you typed.`,
  ]),
  [['Parfum', 'parfum.'], { name: '“Parfum” cream' }, "Your avoid list mentions Parfum. It's in the name you typed."],
  [
    ['salicylic acid'],
    { actives: ['bha'] },
    "Your avoid list mentions salicylic acid. It matches what you picked under What's in it.",
  ],
  [
    ['a', 'b', 'c', 'd', 'e'],
    { ingredients: 'a b c d e' },
    'Your avoid list mentions a, b, c and 2 more. Found in the ingredients you typed.',
  ],
  [
    ['c', 'x'],
    { actives: ['vitamin_c'], name: 'x' },
    'Your avoid list mentions c and x. Found in what you typed and picked for this product.',
  ],
])('looks for %j', (words, given, line) => {
  expect(avoidLine(avoidHits(words, avoidTexts(product(given))))).toBe(line)
})

test('writes the shelf as a text', () => {
  const own = [
    product({
      name: 'Gel',
      brand: 'Own',
      category: 'serum',
      actives: ['bha'],
      openedOn: '2026-03-04',
      ingredients: 'Aqua,\n BHA',
    }),
    product({ name: 'Wish', toTry: true }),
    product({ name: 'Old', archivedAt: '2026-01-01T00:00:00Z' }),
  ]
  expect(shelfText(own)).toBe(
    'My skincare shelf\n\nGel · Own · Serum · BHA · opened 4 Mar 2026\n    Ingredients: Aqua, BHA\n\nTo try\nWish\n\nFrom Wendlow.',
  )
  expect(shelfText(own.slice(2))).toBe('My skincare shelf\n\nNothing on it yet.\n\nFrom Wendlow.')
})

test('tells what lies between two photos, without wishes', () => {
  expect(checkinSentence(2, ['Dry', 'Tight', 'Flaky', 'Red'])).toBe('Skin felt not great · dry, tight, flaky')
  const facts = pairFacts(
    '2026-03-10',
    '2026-03-01',
    [{ localDate: '2026-03-10', feel: 4, tags: [] }],
    [
      product({ name: 'Before', openedOn: '2026-03-01' }),
      product({ name: 'New', openedOn: '2026-03-10' }),
      product({ name: 'Gone', archivedAt: '2026-03-05T12:00:00Z' }),
      product({ name: 'Wish', toTry: true, archivedAt: '2026-03-05T12:00:00Z' }),
    ],
  )
  expect(facts).toMatchObject({ from: '2026-03-01', to: '2026-03-10', fromLine: null, toLine: 'Skin felt good' })
  expect(pairLine(facts)).toBe('Started: New on 10 Mar. Stopped: Gone on 5 Mar.')
})
