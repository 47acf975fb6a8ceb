import { useEffect, useRef, useState } from 'react'
import { onLineBack } from '@/core/data/use-line'
import { useUserId } from '@/core/session/session'
import { success, warn } from '@/ui/haptics'
import { type Failure, isPhrase } from './deletion-rules'
import { canDelete, leavePhone, requestDeletion, signInAgain, takeIntent } from './deletion-store'
import { finishDeletions } from './unfinished'

/** What the deletion's row and sheet hold and do. Once nobody is signed in any more, the sign-in screen follows by itself. */
export function useDeletion() {
  const userId = useUserId()
  const [ready, setReady] = useState(false)
  const [open, setOpen] = useState(false)
  const [typed, setTyped] = useState('')
  const [busy, setBusy] = useState(false)
  const [failure, setFailure] = useState<Failure | null>(null)
  const running = useRef(false)
  const triedBefore = useRef(false)

  useEffect(() => {
    if (!userId || ready) return
    let here = true
    const look = async () => {
      if (!(await canDelete()) || !here) return
      const isWanted = await takeIntent(userId)
      if (!here) return
      setReady(true)
      if (isWanted) setOpen(true)
    }
    const begin = () => look().catch(() => {})
    void begin()
    const stop = onLineBack(begin)
    return () => {
      here = false
      stop()
    }
  }, [userId, ready])

  const remove = async () => {
    if (running.current || !isPhrase(typed)) return
    running.current = true
    setBusy(true)
    setFailure(null)
    const outcome = await requestDeletion(userId, triedBefore.current).catch((): Failure => 'unsure')
    if (outcome === 'done') {
      success()
      await leavePhone(userId)
      setOpen(false)
    } else {
      triedBefore.current = true
      setFailure(outcome)
      if (outcome !== 'reauth') warn()
    }
    running.current = false
    setBusy(false)
  }

  return {
    ready,
    open,
    typed,
    busy,
    failure,
    canRemove: isPhrase(typed) && !busy,
    remove,
    show: () => {
      setTyped('')
      setFailure(null)
      setOpen(true)
    },
    close: () => {
      if (running.current) return
      setOpen(false)
      // Nobody should go on with an account that a try without an answer has deleted.
      if (triedBefore.current) finishDeletions(userId).catch(() => {})
    },
    type: (text: string) => {
      setTyped(text)
      setFailure(null)
    },
    signInAgain: async () => {
      setOpen(false)
      await signInAgain()
    },
  }
}

export type Deletion = ReturnType<typeof useDeletion>
