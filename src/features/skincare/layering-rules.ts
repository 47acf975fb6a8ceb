import type { SkinProduct } from './records'
import { activeLabel, CONFLICTING_PAIRS, categoryOrder, DOCTOR_LINE, type GuidanceSource, SOURCES } from './skin-words'

/** A step of a routine, as these rules need it. */
export type LayerStep = {
  id: string
  productId: string | null
  /** Weekdays from Sunday; none means every day. */
  days: readonly number[]
  sortOrder: number
  archivedAt?: string | null
}

type Layer = Pick<SkinProduct, 'id' | 'actives' | 'category'>

/** What somebody may want to know about the products of one routine. By its key it can be put away for good. */
export type LayeringNote = {
  key: string
  title: string
  why: string
  source: GuidanceSource
  /** The steps that it is about, in their order. */
  stepIds: string[]
}

const EVERY_DAY = [0, 1, 2, 3, 4, 5, 6]
const runsOn = (step: LayerStep, day: number) => step.days.length === 0 || step.days.includes(day)
const meet = (a: LayerStep, b: LayerStep) => EVERY_DAY.some((day) => runsOn(a, day) && runsOn(b, day))

export function layeringNotes(part: string, steps: readonly LayerStep[], products: readonly Layer[]): LayeringNote[] {
  const layers = steps
    .filter((step) => !step.archivedAt)
    .sort((a, b) => a.sortOrder - b.sortOrder)
    .flatMap((step) => {
      const product = products.find(({ id }) => id === step.productId)
      return product ? [{ step, product }] : []
    })

  const notes = new Map<string, LayeringNote>()
  const tell = (note: LayeringNote) => {
    if (!notes.has(note.key)) notes.set(note.key, note)
  }

  layers.forEach((first, at) => {
    for (const second of layers.slice(at + 1)) {
      if (first.product.id === second.product.id || !meet(first.step, second.step)) continue
      const stepIds = [first.step.id, second.step.id]
      const both = (a: string, b: string) => first.product.actives.includes(a) && second.product.actives.includes(b)
      for (const { a, b, reason, source } of CONFLICTING_PAIRS) {
        if (!both(a, b) && !both(b, a)) continue
        const title = `${activeLabel(a)} and ${activeLabel(b)} in one routine`
        tell({ key: `pair:${a}+${b}`, title, why: `${reason} ${DOCTOR_LINE}`, source, stepIds })
      }
      for (const active of first.product.actives) {
        if (active === 'fragrance' || !second.product.actives.includes(active)) continue
        const why = 'Two products with the same active can add up to more than either one intends.'
        const title = `${activeLabel(active)} in two steps`
        tell({ key: `same:${active}`, title, why: `${why} ${DOCTOR_LINE}`, source: SOURCES.mixing, stepIds })
      }
    }
  })

  if (part !== 'morning') return [...notes.values()]

  // Each weekday by its last sunscreen: one for weekdays and another one for weekends are both the last of their day.
  const early = EVERY_DAY.flatMap((day) => {
    const today = layers.filter(({ step }) => runsOn(step, day))
    const last = today.findLastIndex(({ product }) => product.category === 'sunscreen')
    const covered = today.slice(last + 1).some(({ product }) => !['lip', 'body'].includes(product.category))
    return last >= 0 && covered ? [today[last]?.step.id ?? ''] : []
  })
  if (early[0]) {
    tell({
      key: 'order:sunscreen-last',
      title: 'Sunscreen is usually the last step',
      why: 'Most guides put sunscreen last in the morning, after moisturiser.',
      source: SOURCES.order,
      stepIds: [early[0]],
    })
  }
  const forNight = layers.filter(({ product }) =>
    product.actives.some((active) => ['retinoid', 'aha'].includes(active)),
  )
  if (forNight.length > 0) {
    const why =
      'Retinoids and glycolic acid can make skin more sensitive to the sun, so they are usually used at night.'
    tell({
      key: 'order:night-actives',
      title: 'Often kept for the evening',
      why: `${why} ${DOCTOR_LINE}`,
      source: SOURCES.glycolic,
      stepIds: forNight.map(({ step }) => step.id),
    })
  }
  return [...notes.values()]
}

/** The steps with their products in the usual order. Those without a known product keep their places. */
export function usualOrder<S extends Pick<LayerStep, 'productId' | 'sortOrder'>>(
  steps: readonly S[],
  products: readonly Pick<SkinProduct, 'id' | 'category'>[],
): S[] {
  const rankOf = (step: S) => {
    const product = products.find(({ id }) => id === step.productId)
    return product ? categoryOrder(product.category) : null
  }
  const inPlace = [...steps].sort((a, b) => a.sortOrder - b.sortOrder)
  const linked = inPlace
    .filter((step) => rankOf(step) !== null)
    .sort((a, b) => (rankOf(a) ?? 0) - (rankOf(b) ?? 0) || a.sortOrder - b.sortOrder)
  return inPlace.map((step) => (rankOf(step) === null ? step : (linked.shift() ?? step)))
}
