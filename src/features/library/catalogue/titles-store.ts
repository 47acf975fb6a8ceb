import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import type { Niche } from '../shelf-names'

/** Titles that several people have on this shelf and that begin so. */
export const loadTitles = async (niche: Niche, beginning: string): Promise<Answer<string[]>> =>
  mapAnswer(await ask(backend.rpc('library_title_suggestions', { _niche: niche, _prefix: beginning })), (rows) =>
    rows.map(({ title }) => title),
  )
