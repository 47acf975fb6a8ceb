import { useEffect, useState } from 'react'
import { isHandleFree } from '../profile-store'
import { HANDLE_MIN, type HandleCheck, handleStatus } from './onboarding-rules'

const TYPING_MS = 400
/** Nobody waits longer than this on a slow line: saving tells a taken username too. */
const PATIENCE_MS = 5000

/** Asks, a moment after the typing stops, whether a username is free. `own` is the one the person has already. */
export function useHandleCheck(uid: string, handle: string, own: string) {
  const [last, setLast] = useState<HandleCheck | null>(null)

  useEffect(() => {
    if (!uid || handle.length < HANDLE_MIN || handle === own) return
    let live = true
    const answer = (free: boolean | null) => {
      if (live) setLast({ handle, free })
    }
    const timer = setTimeout(async () => {
      const patience = setTimeout(answer, PATIENCE_MS, null)
      answer(await isHandleFree(uid, handle).catch(() => null))
      clearTimeout(patience)
    }, TYPING_MS)
    return () => {
      live = false
      clearTimeout(timer)
    }
  }, [uid, handle, own])

  return {
    status: handleStatus(handle, own, last),
    /** Saving has found that somebody else has it. */
    isTaken: () => setLast({ handle, free: false }),
  }
}
