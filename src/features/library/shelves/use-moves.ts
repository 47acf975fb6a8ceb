import { useState } from 'react'
import { excerpt } from '@/core/cut-text'
import type { Answer } from '@/core/data/answer'
import { failureWords } from '@/core/data/failure-words'
import { useToday } from '@/core/day/use-today'
import { tap, warn } from '@/ui/haptics'
import { toast } from '@/ui/motion-kit'
import { type LibraryItem, type LibraryStatus, STATUS_META } from '../item-rules'
import { type Move, moveItem, undoMove } from '../moves-store'
import { libraryWords } from '../save-words'
import type { Library } from './use-library'

const UNDO_MS = 6000
const NOT_MOVED = libraryWords('Could not move it. Check your connection and try again.')

export type MoveItem = (item: LibraryItem, to: LibraryStatus) => Promise<void>

/** Moves things from one status to another, each shown at once, and offers the way back. */
export function useMoves(uid: string, { patch }: Pick<Library, 'patch'>) {
  const today = useToday()
  const [moving, setMoving] = useState<ReadonlyMap<string, LibraryStatus>>(new Map())

  const undo = async (move: Move): Promise<Answer<unknown>> => {
    const { id, status, started_on, finished_on } = move.before
    const undone = await undoMove(move)
    if (undone.state === 'ready') patch(id, { status, started_on, finished_on })
    return undone
  }

  const move: MoveItem = async (item, to) => {
    if (item.status === to || moving.has(item.id)) return
    tap()
    setMoving((now) => new Map(now).set(item.id, to))
    const moved = await moveItem(uid, item, to, today)
    if (moved.state === 'ready') {
      patch(item.id, moved.value.patch)
      const text = `${excerpt(item.title, 48)} moved to ${STATUS_META[to].label.toLowerCase()}`
      toast.show({ text, undo: () => undo(moved.value), ms: UNDO_MS })
    } else {
      warn()
      toast.show({ text: failureWords(moved, NOT_MOVED), ms: UNDO_MS })
    }
    setMoving((now) => new Map([...now].filter(([id]) => id !== item.id)))
  }

  return {
    move,
    /** On their way to another status: they can't be moved again until then. */
    isMoving: (id: string) => moving.has(id),
    /** The things as they will be once everything has arrived. */
    shown: (items: LibraryItem[]) =>
      moving.size === 0
        ? items
        : items.map((item) => {
            const status = moving.get(item.id)
            return status ? { ...item, status } : item
          }),
  }
}
