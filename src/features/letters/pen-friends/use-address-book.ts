import { useLoad } from '@/core/data/use-load'
import { loadAddressBook } from './address-book'

/** Whom somebody can write to. Null in `book` until it is known, and where the server has no pen friends. */
export function useAddressBook(uid: string) {
  const load = useLoad(
    uid ? `address-book:${uid}` : null,
    () => loadAddressBook(uid),
    ['friendships', 'circle_members', 'blocks'],
    'pen-friends',
  )
  return { load, book: load.data?.state === 'ready' ? load.data.value : null }
}

export type Book = ReturnType<typeof useAddressBook>
