import { draftsUnder } from '@/core/data/long-words/own-draft'
import { diaryDraftKey } from '../page-store'

/** The days with a page that is kept on this phone alone, the newest first. */
export const unsavedDays = async (userId: string): Promise<string[]> =>
  userId ? (await draftsUnder(diaryDraftKey(userId, ''))).sort().reverse() : []
