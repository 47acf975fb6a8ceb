import { type ReactNode, useState } from 'react'
import { isoDay } from '@/core/days'
import { LetterComposer } from './composer/letter-composer'
import { useLetterWriting } from './composer/use-letter-writing'
import { FutureComposer } from './future/future-composer'
import { type FutureLetterDraft, openFutureLetter } from './future/future-draft'
import { FutureLetters } from './future/future-letters'
import type { FutureLetter } from './future/future-store'
import type { LetterDraft } from './letter-drafts'
import { personName } from './pen-friends/address-book'
import { PenFriendsSheet } from './pen-friends/pen-friends-sheet'
import { FriendRequests, PenFriendsButton } from './pen-friends/requests'
import { useAddressBook } from './pen-friends/use-address-book'

/**
 * Everything with which one writes letters, for the screen that shows them: `desk` opens it, and `sheets` stand at the screen's
 * end. `onPosted` shows what is on its way.
 */
export function useDesk(uid: string, onPosted: () => void) {
  const book = useAddressBook(uid)
  const { letter, closed, ...writing } = useLetterWriting(uid)
  const [toSelf, setToSelf] = useState<FutureLetterDraft | null>(null)

  const [showsPeople, setShowsPeople] = useState(false)

  // A link may come while something else is being written or looked at: only one page lies over the letters.
  const write = async (start?: Partial<LetterDraft>) => {
    setShowsPeople(false)
    if (toSelf && !(await toSelf.close())) return
    setToSelf(null)
    writing.write(start)
  }
  const writeToFuture = async () => {
    setShowsPeople(false)
    if (!(await writing.leave())) return
    const opened = await openFutureLetter(uid, isoDay(new Date()))
    // A second press while the first one is looked for opens no second letter.
    setToSelf((now) => now ?? opened)
  }

  return {
    desk: {
      isOpen: letter !== null || toSelf !== null || showsPeople,
      write: (start?: Partial<LetterDraft>) => void write(start),
      writeToFuture: () => void writeToFuture(),
      people: (
        <PenFriendsButton
          book={book}
          onPress={() => {
            setShowsPeople(true)
            void book.load.reload()
          }}
        />
      ),
      isWaiting: book.load.data === null && !book.load.failed,
      requests: <FriendRequests book={book} />,
      future: (letters: FutureLetter[], failed: boolean, onGone: (id: string) => void): ReactNode => (
        <FutureLetters letters={letters} failed={failed} onGone={onGone} onWrite={() => void writeToFuture()} />
      ),
    },
    sheets: (
      <>
        <PenFriendsSheet
          visible={showsPeople}
          book={book}
          onClose={() => setShowsPeople(false)}
          onWrite={(person) => void write({ toId: person.id, toName: personName(person) })}
        />
        <LetterComposer uid={uid} letter={letter} book={book} onClosed={closed} onPosted={onPosted} />
        <FutureComposer letter={toSelf} onClosed={() => setToSelf(null)} onPosted={onPosted} />
      </>
    ),
  }
}
