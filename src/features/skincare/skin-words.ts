/** Kinds of product, with their place in the usual order of a routine. */
export const CATEGORIES = [
  { key: 'cleanser', label: 'Cleanser', order: 1 },
  { key: 'toner', label: 'Toner', order: 2 },
  { key: 'essence', label: 'Essence', order: 3 },
  { key: 'serum', label: 'Serum', order: 4 },
  { key: 'treatment', label: 'Treatment', order: 5 },
  { key: 'exfoliant', label: 'Exfoliant', order: 5 },
  { key: 'eye', label: 'Eye', order: 6 },
  { key: 'moisturiser', label: 'Moisturiser', order: 7 },
  { key: 'oil', label: 'Oil', order: 8 },
  { key: 'sunscreen', label: 'Sunscreen', order: 9 },
  { key: 'mask', label: 'Mask', order: 10 },
  { key: 'lip', label: 'Lip', order: 11 },
  { key: 'body', label: 'Body', order: 12 },
  { key: 'other', label: 'Other', order: 13 },
] as const

const categoryOf = (key: string) => CATEGORIES.find((category) => category.key === key)

export const categoryLabel = (key: string): string => categoryOf(key)?.label ?? 'Other'
export const categoryOrder = (key: string): number => categoryOf(key)?.order ?? 13

/** What a product can be marked with. The hint stands beside it; `names` are those by which labels call it. */
export const ACTIVES: readonly { key: string; label: string; hint: string; names: readonly string[] }[] = [
  {
    key: 'retinoid',
    label: 'Retinoid',
    hint: 'retinol, retinal, adapalene, tretinoin',
    names: ['retinol', 'retinal', 'adapalene', 'tretinoin'],
  },
  {
    key: 'aha',
    label: 'AHA',
    hint: 'glycolic, lactic, mandelic acid',
    names: ['glycolic acid', 'lactic acid', 'mandelic acid'],
  },
  { key: 'bha', label: 'BHA', hint: 'salicylic acid', names: ['salicylic acid'] },
  { key: 'benzoyl_peroxide', label: 'Benzoyl peroxide', hint: '', names: [] },
  { key: 'vitamin_c', label: 'Vitamin C', hint: 'ascorbic acid', names: ['ascorbic acid'] },
  { key: 'niacinamide', label: 'Niacinamide', hint: '', names: [] },
  { key: 'azelaic_acid', label: 'Azelaic acid', hint: '', names: [] },
  { key: 'fragrance', label: 'Fragrance', hint: 'parfum, essential oils', names: ['parfum', 'essential oils'] },
]

export const activeLabel = (key: string): string => ACTIVES.find((active) => active.key === key)?.label ?? key

/** A page of somebody else's that a note cites. */
export type GuidanceSource = { name: string; url: string }

const clinic = (url: string): GuidanceSource => ({ name: 'Cleveland Clinic', url })

export const SOURCES = {
  mixing: {
    name: 'Curology (medically reviewed)',
    url: 'https://curology.com/blog/what-skincare-products-not-to-mix-according-to-dermatology-experts/',
  },
  order: clinic('https://health.clevelandclinic.org/proper-skin-care-product-order'),
  glycolic: clinic('https://health.clevelandclinic.org/glycolic-acid'),
  retinol: clinic('https://my.clevelandclinic.org/health/treatments/23293-retinol'),
} satisfies Record<string, GuidanceSource>

export const DOCTOR_LINE = 'If a doctor or pharmacist set these up for you, follow what they said.'

const ACIDS_AND_C = 'Exfoliating acids can upset how vitamin C works on the skin.'

/** Actives that a note tells of when they meet in one routine. */
export const CONFLICTING_PAIRS: readonly { a: string; b: string; reason: string; source: GuidanceSource }[] = [
  {
    a: 'retinoid',
    b: 'aha',
    reason: 'Both can irritate, so they are often used on different nights.',
    source: SOURCES.mixing,
  },
  { a: 'retinoid', b: 'bha', reason: 'Both can dry and irritate the skin.', source: SOURCES.retinol },
  {
    a: 'retinoid',
    b: 'benzoyl_peroxide',
    reason: 'Benzoyl peroxide can break down some retinoids, so they are often applied at different times.',
    source: SOURCES.mixing,
  },
  { a: 'vitamin_c', b: 'aha', reason: ACIDS_AND_C, source: SOURCES.order },
  { a: 'vitamin_c', b: 'bha', reason: ACIDS_AND_C, source: SOURCES.order },
  {
    a: 'vitamin_c',
    b: 'benzoyl_peroxide',
    reason: 'Benzoyl peroxide can oxidise vitamin C, so they are often split between morning and evening.',
    source: SOURCES.mixing,
  },
  {
    a: 'aha',
    b: 'bha',
    reason: 'Two exfoliating acids in one go can be a lot for the skin.',
    source: SOURCES.glycolic,
  },
]

export const TEST_SPOT_HOW =
  "The American Academy of Dermatology suggests a small spot where it won't rub off, like the inside of your arm or the bend of your elbow, twice a day for 7 to 10 days. For a wash off product, leave it on about five minutes."
export const TEST_SPOT_SOURCE: GuidanceSource = {
  name: 'American Academy of Dermatology',
  url: 'https://www.aad.org/public/everyday-care/skin-care-secrets/prevent-skin-problems/test-skin-care-products',
}
export const REACTED_LINE = 'Noted on this product. If a reaction worries you, a pharmacist or doctor can help.'

export const FEELS = [
  { value: 1, label: 'Rough', face: '😣' },
  { value: 2, label: 'Not great', face: '😕' },
  { value: 3, label: 'Okay', face: '😐' },
  { value: 4, label: 'Good', face: '🙂' },
  { value: 5, label: 'Great', face: '😊' },
] as const

export const feelLabel = (feel: number): string | null => FEELS.find(({ value }) => value === feel)?.label ?? null
export const feelFace = (feel: number): string | null => FEELS.find(({ value }) => value === feel)?.face ?? null

export const SKIN_TAGS = [
  'Calm',
  'Smooth',
  'Glowing',
  'Dry',
  'Tight',
  'Oily',
  'Flaky',
  'Itchy',
  'Red',
  'Breakout',
  'Sensitive',
  'Dull',
] as const

export const SKIN_FACTORS = [
  'Slept badly',
  'Stress',
  'Period',
  'Travel',
  'Sun',
  'Sweat or gym',
  'New product',
  'Weather',
  'Shaving',
  'Ill',
] as const

/** The parts of the face that a photo shows. */
export const AREAS = [
  { key: 'front', label: 'Front' },
  { key: 'left', label: 'Left side' },
  { key: 'right', label: 'Right side' },
  { key: 'other', label: 'Other' },
] as const

export const areaLabel = (key: string): string => AREAS.find((area) => area.key === key)?.label ?? 'Other'
