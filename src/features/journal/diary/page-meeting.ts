import { htmlToText } from '@/core/day/diary-text'
import { uuidv4 } from '@/core/ids'
import { type CommentMode, type DiaryDraft, type NewPhoto, numbersAsText } from '../page-store'
import { pagePhotoId } from '../photos/page-photos-store'
import type { LoadedPage, QueuedPage, StoredPage } from './page-load'
import type { PageState } from './page-state'
import {
  besideOf,
  besideWords,
  isNothing,
  placeDraft,
  sameVersion,
  type Version,
  versionOf,
  withBeside,
} from './version-rules'

/** All that somebody puts on a page. */
export type OnPage = Version & { newPhotos: NewPhoto[]; shared: boolean; replies: CommentMode }

const NO_PHOTOS: NewPhoto[] = []

export const NO_WORDS: OnPage = {
  text: '',
  mood: null,
  numbers: numbersAsText(null),
  newPhotos: NO_PHOTOS,
  shared: false,
  replies: 'both',
}

/** A stored page as the screen shows it. */
export function onPageOf(page: StoredPage | null): OnPage {
  if (!page) return NO_WORDS
  const { text, mood, numbers, shared, replies } = page
  return { text, mood, numbers, newPhotos: NO_PHOTOS, shared, replies }
}

/** Nobody could tell who reads the page, and what is only added to it changes nothing of that. Words of its own stay private. */
export const isAddedUnread = (words: OnPage, page: StoredPage | null, sharing: PageState['sharing']): boolean =>
  !page && sharing === 'unknown' && besideWords(words, null) !== undefined

/** What the phone keeps of a page until it is saved. */
export function draftOfPage(
  words: OnPage,
  page: StoredPage | null,
  from: string[],
  sharing: PageState['sharing'],
): DiaryDraft | null {
  const { text, mood, numbers: metrics, newPhotos: photos, shared, replies } = words
  const beside = besideWords(words, page)
  const draft: DiaryDraft = {
    text,
    mood,
    metrics,
    at: new Date().toISOString(),
    from,
    ...(!isAddedUnread(words, page, sharing) && { shared }),
    ...(photos.length > 0 && { photos }),
    ...(replies !== (page?.replies ?? 'both') && { replies }),
    ...(page && sameVersion(words, page) && { untouched: true }),
    ...(beside && { beside }),
  }
  return isNothing(draft) ? null : draft
}

/**
 * What stands on a page once its stored version and this phone's draft have met. `onScreen` are photos that somebody has added
 * there already, `arrived` those that are stored by now: the app ended between a photo's upload and its end here.
 */
export function meetDraft({ stored: page, queued, photos }: LoadedPage, kept: DiaryDraft | null, onScreen: NewPhoto[]) {
  const isNew = (photo: NewPhoto) => !page || !photos.some(({ id }) => id === pagePhotoId(page.id, photo))
  const arrived = kept?.photos?.filter((photo) => !isNew(photo)) ?? []
  const draft = queued?.held ? heldVersion(queued, kept) : kept
  const place = queued?.held ? 'ask' : draft ? placeDraft(draft, page) : 'stored'
  const added = onScreen.filter(isNew)
  if (!draft || place === 'stored') return { arrived, words: { ...onPageOf(page), newPhotos: added }, isDone: true }

  const newPhotos = together((draft.photos ?? []).filter(isNew), added)
  const beside = place === 'add' && page ? besideOf(draft) : undefined
  const version = beside && page ? withBeside(onPageOf(page), beside) : versionOf(draft)
  const words = { ...version, ...choicesOf(draft, page), newPhotos }
  return { arrived, words, from: place === 'add' ? [] : draft.from, isOpen: place === 'ask' }
}

/** Sharing and replies as they were where these words were written; what others may read is only ever less. */
const choicesOf = (draft: DiaryDraft, page: StoredPage | null) => ({
  shared: page ? page.shared && draft.shared !== false : (draft.shared ?? false),
  replies: draft.replies ?? page?.replies ?? ('both' as const),
})

/** What waited in the outbox, or the draft: one was kept before it was queued, and goes on with what was typed since. */
function heldVersion({ data, queuedAt }: QueuedPage, draft: DiaryDraft | null): DiaryDraft {
  const photos = data.photos.map((uri) => ({ id: uuidv4(), uri }))
  if (draft && typeof draft.text === 'string') {
    return { ...draft, photos: together(photos, draft.photos ?? []) }
  }
  const { content, mood, is_published: shared } = data.page
  return { text: htmlToText(content), mood, metrics: numbersAsText(data.numbers), at: queuedAt, photos, shared }
}

const together = (first: NewPhoto[], then: NewPhoto[]) => [
  ...first,
  ...then.filter(({ uri }) => !first.some((photo) => photo.uri === uri)),
]
