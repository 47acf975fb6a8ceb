import { OFFLINE_WRITES } from '@/core/data/copies'
import type { Versions } from '@/core/data/long-words/stored-words'
import { type CommentMode, type NewPhoto, numbersAsText, type TypedNumbers } from '../page-store'
import type { LoadedPage, StoredPhoto } from './page-load'

/** What the screen shows of a page, but for its text: the field keeps that, so that no key draws the screen anew. */
export type PageState = {
  loaded: boolean
  failed: boolean
  source: LoadedPage['source']
  savedAt: string | null
  entryId: string | null
  /** The day had a page when it was opened. */
  hadPage: boolean
  /** Changes when the text is replaced from outside the field, which then begins anew with `text()`. */
  textRun: number
  blank: boolean
  mood: string | null
  numbers: TypedNumbers
  numbersOpen: boolean
  photos: StoredPhoto[]
  photosFailed: boolean
  newPhotos: NewPhoto[]
  /** What the next save keeps or makes of it. */
  shared: boolean
  /** What the server has: others can read the page as it was last saved. */
  isPublic: boolean
  /**
   * Asking: the server has been told, and nobody knows yet. Unknown: its answer got lost and it can't be asked, or the page
   * wasn't read.
   */
  sharing: 'known' | 'asking' | 'unknown'
  replies: CommentMode
  saving: boolean
  /** What was written on it now would go with it. */
  deleting: boolean
  /** As long as the person has to choose, the page's words show, and nothing is written. */
  versions: Versions
  /** Waits in the outbox. */
  queued: boolean
  /** The phone couldn't store the draft: what is on the screen is nowhere else. */
  unkept: boolean
  notice: string | null
  photoMessage: string | null
  shareMessage: string | null
  deleteMessage: string | null
  /** Everything was taken off a stored page, and Save was pressed: only deleting it does what that says. */
  emptied: boolean
}

export const UNLOADED: PageState = {
  loaded: false,
  failed: false,
  source: 'server',
  savedAt: null,
  entryId: null,
  hadPage: false,
  textRun: 0,
  blank: true,
  mood: null,
  numbers: numbersAsText(null),
  numbersOpen: false,
  photos: [],
  photosFailed: false,
  newPhotos: [],
  shared: false,
  isPublic: false,
  sharing: 'unknown',
  replies: 'both',
  saving: false,
  deleting: false,
  versions: 'one',
  queued: false,
  unkept: false,
  notice: null,
  photoMessage: null,
  shareMessage: null,
  deleteMessage: null,
  emptied: false,
}

export const isLocked = ({ loaded, failed, source, versions, deleting }: PageState): boolean =>
  !loaded || failed || deleting || versions === 'open' || (!OFFLINE_WRITES && source !== 'server')
