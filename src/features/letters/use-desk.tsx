import { type ReactNode, useState } from 'react'
import { isoDay } from '@/core/days'
import { LetterComposer } from './composer/letter-composer'
import { useLetterWriting } from './composer/use-letter-writing'
import { FutureComposer } from './future/future-composer'
import { type FutureLetterDraft, openFutureLetter } from './future/future-draft'
import { FutureLetters } from './future/future-letters'
import type { FutureLetter } from './future/future-store'
import { useAddressBook } from './pen-friends/use-address-book'

/**
 * Everything with which one writes letters, for the screen that shows them: `desk` opens it, and `sheets` stand at the screen's
 * end. `onPosted` shows what is on its way.
 */
export function useDesk(uid: string, onPosted: () => void) {
  const book = useAddressBook(uid)
  const { letter, write, closed } = useLetterWriting(uid)
  const [toSelf, setToSelf] = useState<FutureLetterDraft | null>(null)

  const writeToFuture = async () => {
    const opened = await openFutureLetter(uid, isoDay(new Date()))
    // A second press while the first one is looked for opens no second letter.
    setToSelf((now) => now ?? opened)
  }

  return {
    desk: {
      write,
      writeToFuture: () => void writeToFuture(),
      future: (letters: FutureLetter[] | null): ReactNode => (
        <FutureLetters letters={letters} onWrite={() => void writeToFuture()} />
      ),
    },
    sheets: (
      <>
        <LetterComposer uid={uid} letter={letter} book={book} onClosed={closed} onPosted={onPosted} />
        <FutureComposer letter={toSelf} onClosed={() => setToSelf(null)} onPosted={onPosted} />
      </>
    ),
  }
}
