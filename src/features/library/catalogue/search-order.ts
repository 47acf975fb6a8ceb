import type { Niche } from '../shelf-names'
import { normalizeForMatch, queryVariants } from '../text-match'
import { type CatalogueHit, inRank, isStrong, providerForNiche, type Source } from './catalogue-rules'

/** How sources are asked. Null: no answer came. */
export type Asking = {
  ask: (source: Source, query: string) => Promise<CatalogueHit[] | null>
  /** What the encyclopedia thinks was meant; empty for no idea. */
  suggest: (query: string) => Promise<string | null>
  /** The search was given up: nobody waits for it. */
  isOver: () => boolean
}

/** What was found. It isn't to be remembered where a source didn't answer: another stood in, and may know less. */
export type Search = { hits: CatalogueHit[]; allAnswered: boolean }

/**
 * Asks one source after another, each with the forms of the query, until something fits well. Null where the search was
 * given up, or where nothing was found because a source didn't answer.
 */
export async function searchInOrder(niche: Niche, typed: string, asking: Asking): Promise<Search | null> {
  const query = typed.trim()
  if (query.length < 2) return { hits: [], allAnswered: true }
  const variants = queryVariants(query)
  let best: { query: string; hits: CatalogueHit[] } = { query, hits: [] }
  let allAnswered = true

  /** Whether one of the answers fits well. */
  async function fits(source: Source, queries: readonly string[]): Promise<boolean> {
    for (const asked of queries) {
      if (asking.isOver()) return false
      const hits = await asking.ask(source, asked)
      allAnswered &&= hits !== null
      if (!hits?.length) continue
      const strong = isStrong(asked, hits)
      if (strong || best.hits.length === 0) best = { query: asked, hits }
      if (strong) return true
    }
    return false
  }

  const catalogue = providerForNiche(niche)
  if (catalogue && !(await fits(catalogue, variants)) && !asking.isOver()) {
    const meant = await asking.suggest(query)
    allAnswered &&= meant !== null
    const isNew = meant && !variants.some((variant) => normalizeForMatch(variant) === normalizeForMatch(meant))
    if (isNew) await fits(catalogue, [meant])
  }
  if (best.hits.length === 0) await fits('wikipedia', variants)
  if (asking.isOver() || (best.hits.length === 0 && !allAnswered)) return null
  return { hits: inRank(best.query, best.hits), allAnswered }
}
