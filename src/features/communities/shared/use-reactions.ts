import { useState } from 'react'
import { reactionLanded } from '@/ui/emoji/reactions'
import { tap } from '@/ui/haptics'
import { useLastPress } from '@/ui/screen-kit'
import { told } from '../told'
import { CARE, type CareKind, REACTIONS, type Reacted, type ReactionKind, setReaction } from './reactions-store'

type Props = {
  uid: string
  of: Reacted
  id: string
  /** What the server told of the person's own. */
  myKinds: readonly string[]
  /** When it was read, where that was on an earlier visit: a press since then is newer. */
  readBefore: string | null
  /** Nobody reacts to what is theirs. */
  isMine: boolean
  /** Tells what is stored now, where a list must know it when it draws this row anew. */
  onStored?: (kind: string, on: boolean) => void
}

const KINDS = [...new Set([...REACTIONS, ...CARE].map(({ kind }) => kind))]

/** The person's own reactions to one thing: shown at once wherever it stands, and the last press counts. */
export function useReactions({ uid, of, id, myKinds, readBefore, isMine, onStored }: Props) {
  const from = `${id} ${[...myKinds].sort()}`
  const [state, setState] = useState({ id, from, stored: myKinds })
  const now = state.from === from ? state : { id, from, stored: myKinds }
  if (now !== state) setState(now)
  // A list may give this row to something else, which has sentences of its own.
  const keyOf = (kind: string) => `${id} ${kind}`
  const presses = useLastPress<boolean>(`reactions of ${uid} to ${id}`, {
    stored: (key, on) => {
      const kind = KINDS.find((one) => keyOf(one) === key)
      if (!kind) return
      onStored?.(kind, on)
      setState((shown) => {
        if (shown.id !== id) return shown
        const others = shown.stored.filter((one) => one !== kind)
        return { ...shown, stored: on ? [...others, kind] : others }
      })
    },
  })
  const kinds: string[] = KINDS.filter((kind) => presses.shown(keyOf(kind), now.stored.includes(kind), readBefore))

  const toggle = async (kind: ReactionKind | CareKind, on?: boolean) => {
    if (!uid || isMine) return
    const was = kinds.includes(kind)
    const wanted = on ?? !was
    tap()
    const emoji = (of === 'entry' || of === 'thought') && REACTIONS.find((one) => one.kind === kind)?.emoji
    if (wanted && emoji) reactionLanded(id, emoji)
    for (const other of KINDS) presses.say(keyOf(other), null)
    await presses.press(keyOf(kind), was, wanted, (next) =>
      told(setReaction(of, id, uid, kind, next), "That didn't save. Try again."),
    )
  }
  const error = KINDS.map((kind) => presses.errorOf(keyOf(kind))).find((text) => text !== null) ?? null
  return { kinds, error, toggle }
}

export type ReactionsState = ReturnType<typeof useReactions>
