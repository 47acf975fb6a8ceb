import { useState } from 'react'
import { flushOutbox, restOutbox } from '@/core/data/outbox'
import { openDoor } from '@/core/session/door'
import { showDialog } from '@/platform/dialog'
import { QuietButton } from '@/ui/notebook-kit'
import { ErrorLine, SectionLabel } from '@/ui/screen-kit'
import { countDraftsOf, endSession, forgetDraftsOf } from '../forget-phone'

const LAST_CHANCE_MS = 2000

export function SignOut({ uid }: { uid: string }) {
  const [leaving, setLeaving] = useState(false)
  const [error, setError] = useState<string | null>(null)

  const stay = () => {
    setLeaving(false)
    openDoor(uid)
    void flushOutbox(uid)
  }
  const leave = async () => {
    if (await endSession().catch(() => false)) return
    stay()
    // A full phone can't even forget.
    setError("You're still signed in. If this phone is full, free some room, then try again.")
  }

  const signOut = async () => {
    setLeaving(true)
    setError(null)
    // What waits has a moment to be sent, and isn't asked about then.
    await Promise.race([flushOutbox(uid), new Promise((resolve) => setTimeout(resolve, LAST_CHANCE_MS))])
    await restOutbox(uid)
    if ((await countDraftsOf(uid)) === 0) return leave()
    showDialog({
      title: 'You have writing on this phone that is not saved yet.',
      message: 'Keep it here for when you sign back in, or delete it now.',
      buttons: [
        { text: 'Cancel', style: 'cancel', onPress: stay },
        { text: 'Keep on this phone', onPress: leave },
        { text: 'Delete them', style: 'destructive', onPress: () => forgetDraftsOf(uid).then(leave) },
      ],
    })
  }

  return (
    <>
      <SectionLabel text="Account" />
      <QuietButton tone="danger" label="Sign out" icon="log-out-outline" disabled={leaving} onPress={signOut} />
      <ErrorLine text={error} />
    </>
  )
}
