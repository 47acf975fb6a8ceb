import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { deleteKnown, overKnown } from '@/core/data/long-words/over-known'
import { type PageNumbers, type PageWords, type Written, writePage } from '../page-store'
import { readPage, type StoredPage } from './page-load'

type Day = [userId: string, date: string]
/** A version as whoever writes over it knows it: one that waited in the outbox knows no more than when it was changed. */
type Version = Pick<StoredPage, 'mark' | 'updatedAt'> & Partial<StoredPage>

type Words = PageWords & {
  mark: string
  /** The screen says that nobody else can read this: it holds, though the page was shared elsewhere meanwhile. */
  isPrivate: boolean
}

const toWritten = ({ id = '', updatedAt, shared = false }: Version): Written => ({
  id,
  updatedAt: updatedAt ?? '',
  isPublished: shared,
})

/** Writes a page over what the person has seen of it, last changed at `seen`. "newer": it holds other words by now. */
export async function writeOverKnown(
  day: Day,
  { mark, isPrivate, ...words }: Words,
  numbers: PageNumbers,
  seen: string | null,
  isKnown: (mark: string) => boolean,
): Promise<Answer<Written>> {
  let wasShared: boolean | undefined
  const answer = await overKnown<Version, Written>({
    over: seen ? { mark: '', updatedAt: seen } : null,
    mark,
    isKnown,
    read: () => readPage(...day),
    // The same words may stand there for others to read, from before.
    isWritten: ({ shared }) => !shared || !(isPrivate || words.is_published === false),
    toWritten,
    write: (over) => {
      wasShared = over?.shared
      // The same words had arrived, to be shared, and were made private since.
      const isTakenBack = over?.mark === mark && wasShared === false
      const told = (isPrivate && wasShared) || isTakenBack ? { ...words, is_published: false } : words
      return writePage(...day, told, numbers, over?.updatedAt ?? null)
    },
  })
  return mapAnswer(answer, (written) => ({ ...written, wasShared }))
}

/** Deletes the page that the person has seen. */
export const deletePageKnown = (day: Day, seen: StoredPage | null, isKnown: (mark: string) => boolean) =>
  deleteKnown({
    over: seen,
    isKnown,
    read: () => readPage(...day),
    remove: async (over) => {
      const [user_id, date] = day
      const page = backend.from('journal_entries').delete().match({ user_id, date })
      const answer = await ask((over?.updatedAt ? page.eq('updated_at', over.updatedAt) : page).select('id'))
      return mapAnswer(answer, (gone) => gone.length > 0)
    },
  })
