import { useEffect, useState } from 'react'
import { completeAuthFromUrl, isCallback } from '@/features/accounts/sign-in/browser-sign-in'
import { initialUrl, onUrl } from '@/platform/links'

const LONGEST_WAIT_MS = 4000

/** Completes a browser sign-in that comes back by link. False while the link that opened the app is being dealt with. */
export function useSignInLinks(): boolean {
  const [done, setDone] = useState(false)
  useEffect(() => {
    const finish = () => setDone(true)
    const first = initialUrl().then((url) => (isCallback(url) ? completeAuthFromUrl(url) : undefined))
    first.then(finish, finish)
    const timer = setTimeout(finish, LONGEST_WAIT_MS)
    const stop = onUrl(completeAuthFromUrl)
    return () => {
      clearTimeout(timer)
      stop()
    }
  }, [])
  return done
}
