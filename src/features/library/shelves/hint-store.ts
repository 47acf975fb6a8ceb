import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import type { Niche } from '../shelf-names'

/** Shelves that several people of one's circles have too. The server tells nobody who they are. */
export const loadSharedNiches = async (): Promise<Answer<Niche[]>> =>
  mapAnswer(await ask(backend.rpc('niche_overlap')), (rows) => rows.map(({ niche }) => niche))
