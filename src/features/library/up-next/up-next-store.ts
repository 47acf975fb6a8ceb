import { type Answer, ask, failed, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { changed } from '@/core/data/changed'
import { surely } from '@/core/data/last-press'
import type { LibraryItem } from '../item-rules'
import { libraryWords } from '../save-words'
import { UP_NEXT_MAX } from './up-next-rules'

export type UpNextEntry = Pick<LibraryItem, 'id' | 'title' | 'niche' | 'cover_url' | 'status' | 'up_next_pos'>

export const loadUpNext = (uid: string): Promise<Answer<UpNextEntry[]>> =>
  ask(
    backend
      .from('library_items')
      .select('id, title, niche, cover_url, status, up_next_pos')
      .eq('user_id', uid)
      .not('up_next_pos', 'is', null)
      .order('up_next_pos')
      .limit(UP_NEXT_MAX)
      .overrideTypes<UpNextEntry[], { merge: false }>(),
  )

/**
 * Changes Up next and answers its ids. The server takes it whole, so the change is worked out from what is stored when its
 * turn comes: another phone's things don't fall out. `up_next_full` says that it would hold more than five.
 *
 *   changeUpNext(uid, (stored) => [...stored, item.id])
 *   changeUpNext(uid, (stored) => reordered(wanted, { seen, stored }))
 */
export const changeUpNext = (uid: string, change: (stored: string[]) => string[]): Promise<Answer<string[]>> =>
  surely(`up next ${uid}`, async () => {
    const entries = await loadUpNext(uid)
    if (entries.state !== 'ready') return entries
    const ids = [...new Set(change(entries.value.map(({ id }) => id)))]
    if (ids.length > UP_NEXT_MAX) return failed('refused', 'up_next_full')
    const saved = await ask(backend.rpc('library_set_up_next', { _ids: ids }))
    if (saved.state === 'ready') changed('library_items')
    return mapAnswer(saved, () => ids)
  })

const OUT_OF_REACH = 'Could not reach Up next. Check your connection and try again.'

export const upNextWords = {
  ...libraryWords('Could not change Up next. Nothing moved. Try again.'),
  offline: OUT_OF_REACH,
  missing: OUT_OF_REACH,
}
