import { getJson } from '@/core/data/outside'
import { settings } from '@/core/settings'
import type { FoodHit } from '../food-hit'

const FIELDS = 'code,product_name,brands,image_front_small_url,nutriments,serving_size'
const MOST_FOUND = 12

/** The catalogue shuts out whoever asks more than ten times a minute. */
const MOST_ASKED = 8
const MINUTE = 60_000
const MOST_REMEMBERED = 60

/** What was found before, by the words asked for. */
const remembered = new Map<string, FoodHit[]>()
const askedAt: number[] = []

/** Waits until the catalogue may be asked once more, and tells that it does. False: by then nobody wanted to know. */
async function turn(signal?: AbortSignal, onWait?: () => void): Promise<boolean> {
  for (;;) {
    if (signal?.aborted) return false
    const now = Date.now()
    while (askedAt[0] !== undefined && now - askedAt[0] >= MINUTE) askedAt.shift()
    if (askedAt.length < MOST_ASKED) {
      askedAt.push(now)
      return true
    }
    onWait?.()
    const free = (askedAt[0] ?? now) + MINUTE - now
    await new Promise<void>((done) => {
      const timer = setTimeout(done, free)
      signal?.addEventListener('abort', () => {
        clearTimeout(timer)
        done()
      })
    })
  }
}

/** Packaged foods of the public catalogue; null when it can't be reached. */
export async function searchFoodOrNull(
  query: string,
  signal?: AbortSignal,
  onWait?: () => void,
): Promise<FoodHit[] | null> {
  const words = query.trim()
  if (words.length < 2) return []
  const key = words.toLowerCase()
  const known = remembered.get(key)
  if (known) return known
  if (!(await turn(signal, onWait))) return null
  const terms = `search_terms=${encodeURIComponent(words)}&search_simple=1&action=process`
  const url = `${settings.foodSearchUrl}?${terms}&fields=${FIELDS}&page_size=${MOST_FOUND}&json=1`
  const answer = await getJson(url, { signal })
  if (answer === null) return null
  const hits = hitsOf(answer)
  remembered.set(key, hits)
  const [oldest] = remembered.keys()
  if (remembered.size > MOST_REMEMBERED && oldest !== undefined) remembered.delete(oldest)
  return hits
}

/** The answer's products that have a name and a code, those with calories first. */
export function hitsOf(answer: unknown): FoodHit[] {
  const products = (answer as { products?: unknown } | null)?.products
  const hits = (Array.isArray(products) ? products : []).map(hitOf).filter((hit) => hit !== null)
  return [...hits.filter(({ kcal100 }) => kcal100 !== null), ...hits.filter(({ kcal100 }) => kcal100 === null)]
}

function hitOf(product: Record<string, unknown> | null): FoodHit | null {
  const name = textOf(product?.product_name)
  const externalId = textOf(product?.code)
  if (!product || !name || !externalId) return null
  const figures = (product.nutriments ?? {}) as Record<string, unknown>
  return {
    externalId,
    name,
    brand: textOf(textOf(product.brands)?.split(',', 1)[0]),
    imageUrl: textOf(product.image_front_small_url),
    kcal100: figureOf(figures['energy-kcal_100g']),
    protein100: figureOf(figures.proteins_100g),
    carbs100: figureOf(figures.carbohydrates_100g),
    fat100: figureOf(figures.fat_100g),
    serving: textOf(product.serving_size),
  }
}

const textOf = (value: unknown): string | null => (typeof value === 'string' && value.trim()) || null

/** Figures come as numbers or as texts; what is neither, or below nothing, isn't known. */
function figureOf(value: unknown): number | null {
  const isNumber = typeof value === 'string' && /^\s*\+?(\d+\.?\d*|\.\d+)\s*$/.test(value)
  const figure = isNumber ? Number(value) : value
  return typeof figure === 'number' && Number.isFinite(figure) && figure >= 0 ? figure : null
}
