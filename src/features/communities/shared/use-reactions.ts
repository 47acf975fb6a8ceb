import { useState } from 'react'
import { makeLastPress } from '@/core/data/last-press'
import { reactionLanded } from '@/ui/emoji/reactions'
import { tap, warn } from '@/ui/haptics'
import { type CareKind, REACTIONS, type Reacted, type ReactionKind, setReaction } from './reactions-store'

type Props = {
  uid: string
  of: Reacted
  id: string
  /** What the server told of the person's own. */
  myKinds: readonly string[]
  /** Nobody reacts to what is theirs. */
  isMine: boolean
}

/** The person's own reactions to one thing: shown at once, and the last press counts. */
export function useReactions({ uid, of, id, myKinds, isMine }: Props) {
  const told = `${id} ${[...myKinds].sort()}`
  const [state, setState] = useState({ told, kinds: [...myKinds], failed: false })
  if (state.told !== told) setState({ told, kinds: [...myKinds], failed: false })
  const [press] = useState(() => makeLastPress<boolean>())

  const show = (kind: ReactionKind | CareKind, on: boolean, failed = false) =>
    setState((now) => ({
      ...now,
      failed,
      kinds: on ? [...new Set([...now.kinds, kind])] : now.kinds.filter((one) => one !== kind),
    }))

  const toggle = async (kind: ReactionKind | CareKind, on?: boolean) => {
    if (!uid || isMine) return
    const was = state.kinds.includes(kind)
    const wanted = on ?? !was
    tap()
    show(kind, wanted)
    const emoji = (of === 'entry' || of === 'thought') && REACTIONS.find((one) => one.kind === kind)?.emoji
    if (wanted && emoji) reactionLanded(id, emoji)
    const stored = await press(id + kind, was, wanted, async (on) => {
      const answer = await setReaction(of, id, uid, kind, on)
      return answer.state === 'ready'
    })
    if (stored !== undefined && stored !== wanted) {
      warn()
      show(kind, stored, true)
    }
  }
  return { kinds: state.kinds, failed: state.failed, toggle }
}

export type ReactionsState = ReturnType<typeof useReactions>
