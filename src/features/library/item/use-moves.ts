import { useEffect, useState } from 'react'
import { success, tap } from '@/ui/haptics'
import { backFrom, type LibraryItem, type LibraryStatus, patchForMove } from '../item-rules'
import { type Move, moveItem, undoMove } from '../moves-store'
import { pressWords } from '../save-words'
import type { ItemPage } from './use-item'

const UNDO_MS = 7000
const UNDO_FAILED = {
  gone: 'Could not undo that. It was changed elsewhere since.',
  otherwise: 'Could not undo that. Check your connection and try again.',
}
const wordsOfMove = pressWords('Could not move it. Check your connection and try again.')

/** Moves a thing from one status to another, and back for a moment. */
export function useMoves({ uid, write }: ItemPage, item: LibraryItem, today: string) {
  const [busy, setBusy] = useState(false)
  const [last, setLast] = useState<Move | null>(null)

  useEffect(() => {
    if (!last || busy) return
    const timer = setTimeout(() => setLast(null), UNDO_MS)
    return () => clearTimeout(timer)
  }, [last, busy])

  const move = async (to: LibraryStatus) => {
    if (busy || to === item.status) return
    tap()
    setBusy(true)
    let patch: Partial<LibraryItem> = patchForMove(item, to, today)
    const send = async () => {
      const moved = await moveItem(uid, item, to, today)
      if (moved.state === 'ready') {
        setLast(moved.value)
        patch = moved.value.patch
      }
      return moved
    }
    if (await write((now) => ({ ...now, ...patch }), send, wordsOfMove)) success()
    setBusy(false)
  }

  const undo = async () => {
    if (busy || !last) return
    tap()
    setBusy(true)
    const undone = await write(
      (now) => ({ ...now, ...backFrom(last.before, last.patch) }),
      () => undoMove(last),
      UNDO_FAILED,
    )
    // After a lost answer it may be pressed again.
    if (undone) setLast(null)
    setBusy(false)
  }

  // Not while it is being taken back.
  const movedTo = last?.patch.status === item.status ? item.status : null
  return { busy, movedTo, move, undo }
}
