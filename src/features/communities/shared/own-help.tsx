import { useState, useSyncExternalStore } from 'react'
import { HelplineSheet } from '@/features/moods/support/helpline-sheet'

/** A post or reply that sounds as if its writer might need somebody. */
type Worrying = { uid: string; id: string; status: string; isPost: boolean }

let worrying: Worrying | null = null
const listeners = new Set<() => void>()
const subscribe = (listener: () => void) => {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}
const latest = () => worrying

/** Its writer finds help where they are by now, or when they next come to a community. */
export function offerHelp(next: Worrying | null) {
  worrying = next
  for (const listener of listeners) listener()
}

type Props = {
  uid: string
  /** Where the form of a post goes on to it. */
  onPost?: (id: string) => void
}

/** Whom to call, for whoever has just written of a crisis: also where they left while it was sent. */
export function OwnHelp({ uid, onPost }: Props) {
  const now = useSyncExternalStore(subscribe, latest, latest)
  const isOpen = now?.uid === uid
  const [last, setLast] = useState(now)
  // Its words stay while it closes.
  if (isOpen && now !== last) setLast(now)
  const post =
    last?.status === 'held'
      ? 'Your post will appear after a quick check by a person. '
      : 'Your post is up, so people here can answer. '
  const leadsOn = last?.isPost && onPost
  return (
    <HelplineSheet
      visible={isOpen}
      onClose={() => {
        offerHelp(null)
        if (leadsOn) leadsOn(last.id)
      }}
      title="Thank you for saying this"
      intro={`You're not alone. ${last?.isPost ? post : ''}If things feel like too much right now, these people are there to talk, any time.`}
      closeLabel={leadsOn ? 'Back to my post' : undefined}
    />
  )
}
