import { type DishRow, OTHER_ID, PK_DISHES } from './dish-table'

export type OilAnswer = 'very_little' | 'normal' | 'a_lot' | 'unknown'

export type KcalRange = { low: number; high: number }

type Counted = { id: string; unit: string; count: number }

/** A dish as it was named from a photo. */
export type NamedDish = Counted & { confidence: Confidence }

const CONFIDENCES = ['low', 'medium', 'high'] as const
type Confidence = (typeof CONFIDENCES)[number]

export const MOST_DISHES = 6
export const MOST_COUNT = 8
const LEAST_COUNT = 0.25
/** Counts are sums of quarters, which a number holds exactly only by luck. */
const TINY = 1e-9
const GRID = 50

/** By how much the total is widened at either end, as a share of it. */
const WIDEN = { low: 0, high: 0 }

export const dishById = (id: string, table = PK_DISHES): DishRow | null => table.find((row) => row.id === id) ?? null

const unitOf = (row: DishRow | null, unit: string) => row?.units.find((entry) => entry.unit === unit)

export const unitAllowed = (id: string, unit: string, table = PK_DISHES): boolean =>
  unitOf(dishById(id, table), unit) !== undefined

export type DishEstimate = {
  /** Null when no dish has a figure. */
  total: KcalRange | null
  perDish: (KcalRange | null)[]
  /** How many dishes have no figure. */
  noFigure: number
  wide: boolean
}

/** What a meal comes to, from the table's figures and the answer about its oil. */
export function estimateRange(dishes: Counted[], oil: OilAnswer, table = PK_DISHES, widen = WIDEN): DishEstimate {
  const exact = dishes.map((dish) => exactRange(dish, oil, table))
  const known = exact.filter((range) => range !== null)
  const perDish = exact.map((range) => range && onGrid(range))
  const noFigure = dishes.length - known.length
  if (known.length === 0) return { total: null, perDish, noFigure, wide: false }
  const sum = (end: keyof KcalRange) => known.reduce((total, range) => total + range[end], 0)
  const total = onGrid({ low: sum('low') * (1 - widen.low), high: sum('high') * (1 + widen.high) })
  return { total, perDish, noFigure, wide: total.high > 2.5 * total.low }
}

function exactRange({ id, unit, count }: Counted, answer: OilAnswer, table: DishRow[]): KcalRange | null {
  const row = dishById(id, table)
  const figures = unitOf(row, unit)
  if (!row || !figures || figures.kcalLow === null || figures.kcalHigh === null || !(count > 0)) return null
  const oil = row.oily ? row.oil : null
  const less = answer === 'very_little' ? (oil?.veryLittle ?? 0) : 0
  const more = oil?.aLot ?? 0
  const low = Math.max(0, count * (figures.kcalLow + less + (answer === 'a_lot' ? more : 0)))
  const high = count * (figures.kcalHigh + less + (answer === 'a_lot' || answer === 'unknown' ? more : 0))
  return { low, high: Math.max(low, high) }
}

const onGrid = ({ low, high }: KcalRange): KcalRange => ({
  low: Math.max(0, Math.floor(low / GRID) * GRID),
  high: Math.ceil(high / GRID) * GRID,
})

export const rangeLine = ({ low, high }: KcalRange): string =>
  low === high ? `About ${low} kcal` : `About ${low} to ${high} kcal`

/** The one figure that is saved for a range. */
export const rangeMidpoint = ({ low, high }: KcalRange): number => Math.round((low + high) / 20) * 10

export const countStep = (unit: string): number => (unit === 'piece' || unit === 'glass' ? 0.5 : 0.25)

const QUARTERS = ['', 'a quarter', 'a half', 'three quarters']

export function countWords(count: number): string {
  const whole = Math.floor(count + TINY)
  const part = QUARTERS[Math.round((count - whole) * 4)]
  if (!part) return String(whole)
  return whole === 0 ? part : `${whole} and ${part}`
}

/** The dishes of a naming service's reply that the app can work with, the least certain first. */
export function cleanDishes(reply: unknown, table = PK_DISHES): NamedDish[] {
  if (!Array.isArray(reply)) return []
  const dishes: NamedDish[] = []
  for (const named of reply) {
    if (dishes.length === MOST_DISHES) break
    const dish = cleanDish(named, table)
    if (dish) dishes.push(dish)
  }
  return CONFIDENCES.flatMap((confidence) => dishes.filter((dish) => dish.confidence === confidence))
}

function cleanDish(named: unknown, table: DishRow[]): NamedDish | null {
  if (typeof named !== 'object' || named === null) return null
  const { dish_id, unit, count, confidence } = named as Record<string, unknown>
  const id = typeof dish_id === 'string' ? dish_id : ''
  const counted = typeof unit === 'string' ? unit : ''
  const sure = CONFIDENCES.find((word) => word === confidence)
  if (!sure || typeof count !== 'number' || !isCount(count)) return null
  if (id !== OTHER_ID && !unitAllowed(id, counted, table)) return null
  return { id, unit: counted, count, confidence: sure }
}

const isCount = (count: number) =>
  count >= LEAST_COUNT && count <= MOST_COUNT && Math.abs(count * 4 - Math.round(count * 4)) <= TINY
