import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { isMissing } from '@/core/data/missing-day'
import type { Niche } from '../shelf-names'

/** Titles that several people have on this shelf and that begin so. */
export const loadTitles = async (niche: Niche, beginning: string): Promise<Answer<string[]>> =>
  mapAnswer(
    await ask(backend.rpc('library_title_suggestions', { _niche: niche, _prefix: beginning }), isMissing),
    (rows) => rows.map(({ title }) => title),
  )
