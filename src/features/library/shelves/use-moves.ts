import { useState } from 'react'
import { excerpt, within } from '@/core/cut-text'
import type { Answer } from '@/core/data/answer'
import { failureWords } from '@/core/data/failure-words'
import { useToday } from '@/core/day/use-today'
import { tap, warn } from '@/ui/haptics'
import { toast } from '@/ui/motion-kit'
import { asPressed, whileWriting } from '../ahead'
import { backFrom, type LibraryItem, type LibraryStatus, patchForMove, STATUS_META } from '../item-rules'
import { type Move, moveItem, undoMove } from '../moves-store'
import { pressWords } from '../save-words'

const UNDO_MS = 6000
const NOT_MOVED = pressWords('Could not move it. Check your connection and try again.')

export type MoveItem = (item: LibraryItem, to: LibraryStatus) => Promise<void>

/** Moves things from one status to another, each shown at once, and offers the way back. */
export function useMoves(uid: string) {
  const today = useToday()
  const [moving, setMoving] = useState<readonly string[]>([])

  const whileMoving = async (id: string, ahead: () => Partial<LibraryItem>, send: () => Promise<boolean>) => {
    setMoving((now) => [...now, id])
    await whileWriting(id, (now) => ({ ...now, ...ahead() }), send)
    setMoving((now) => now.filter((other) => other !== id))
  }

  const undo = async (move: Move): Promise<Answer<unknown>> => {
    let undone: Answer<unknown> = { state: 'ready', value: null }
    const send = async () => {
      undone = await undoMove(move)
      return undone.state === 'ready'
    }
    await whileMoving(move.before.id, () => backFrom(move.before, move.patch), send)
    return undone
  }

  const move: MoveItem = async (item, to) => {
    if (item.status === to || moving.includes(item.id)) return
    tap()
    let patch: Partial<LibraryItem> = patchForMove(item, to, today)
    const send = async () => {
      const moved = await moveItem(uid, item, to, today)
      if (moved.state === 'ready') patch = moved.value.patch
      tell(item, to, moved)
      return moved.state === 'ready'
    }
    await whileMoving(item.id, () => patch, send)
  }

  const tell = (item: LibraryItem, to: LibraryStatus, moved: Answer<Move>) => {
    if (moved.state === 'ready') {
      // Moved on since, also on its own page, it isn't there any more.
      if (asPressed(item).status !== to) return
      const text = `${within(excerpt(item.title, 48) ?? '')} moved to ${STATUS_META[to].label.toLowerCase()}`
      toast.show({ text, undo: () => undo(moved.value), ms: UNDO_MS })
    } else {
      warn()
      toast.show({ text: failureWords(moved, NOT_MOVED), ms: UNDO_MS })
    }
  }

  return {
    move,
    /** On their way to another status: they can't be moved again until then. */
    isMoving: (id: string) => moving.includes(id),
  }
}
