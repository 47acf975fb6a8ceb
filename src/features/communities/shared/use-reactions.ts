import { useState } from 'react'
import { makeLastPress } from '@/core/data/last-press'
import { without } from '@/core/without'
import { reactionLanded } from '@/ui/emoji/reactions'
import { tap, warn } from '@/ui/haptics'
import { problemOf } from '../told'
import { type CareKind, REACTIONS, type Reacted, type ReactionKind, setReaction } from './reactions-store'

type Props = {
  uid: string
  of: Reacted
  id: string
  /** What the server told of the person's own. */
  myKinds: readonly string[]
  /** Nobody reacts to what is theirs. */
  isMine: boolean
  /** Tells what is stored now, where a list must know it when it draws this row anew. */
  onStored?: (kind: string, on: boolean) => void
}

type Presses = Readonly<Record<string, boolean>>

const withPresses = (kinds: readonly string[], presses: Presses): string[] => [
  ...kinds.filter((kind) => !(kind in presses)),
  ...Object.keys(presses).filter((kind) => presses[kind]),
]

/** The person's own reactions to one thing: shown at once, and the last press counts. */
export function useReactions({ uid, of, id, myKinds, isMine, onStored }: Props) {
  const told = `${id} ${[...myKinds].sort()}`
  /** What the server tells while a press is under way doesn't know of it yet. */
  const begin = (underWay: Presses) => ({
    id,
    told,
    kinds: withPresses(myKinds, underWay),
    underWay,
    error: null as string | null,
  })
  const [state, setState] = useState(() => begin({}))
  if (state.told !== told) setState(begin(state.id === id ? state.underWay : {}))
  const [press] = useState(() => makeLastPress<boolean>())

  const toggle = async (kind: ReactionKind | CareKind, on?: boolean) => {
    if (!uid || isMine) return
    const was = state.kinds.includes(kind)
    const wanted = on ?? !was
    tap()
    setState((now) => ({
      ...now,
      error: null,
      kinds: withPresses(now.kinds, { [kind]: wanted }),
      underWay: { ...now.underWay, [kind]: wanted },
    }))
    const emoji = (of === 'entry' || of === 'thought') && REACTIONS.find((one) => one.kind === kind)?.emoji
    if (wanted && emoji) reactionLanded(id, emoji)
    let error: string | null = null
    const stored = await press(id + kind, was, wanted, async (on) => {
      error = await problemOf(setReaction(of, id, uid, kind, on), "That didn't save. Try again.")
      return error === null
    })
    if (stored === undefined) return
    if (error) warn()
    onStored?.(kind, stored)
    setState((now) => {
      // A list may have given this row to something else meanwhile.
      if (now.id !== id) return now
      const underWay = without(now.underWay, kind)
      return { ...now, underWay, error: error ?? now.error, kinds: withPresses(now.kinds, { [kind]: stored }) }
    })
  }
  return { kinds: state.kinds, error: state.error, toggle }
}

export type ReactionsState = ReturnType<typeof useReactions>
