import { type Href, useRouter } from 'expo-router'
import { useEffect, useRef } from 'react'
import { registerSender } from '@/core/outbox'
import { hasPath } from '@/core/paths'
import { useOutboxRunner } from '@/core/use-outbox'
import { DELETE_INTENT_KEY, DELETE_INTENT_MS, readIntent } from '@/features/accounts/delete-intent'
import { onAppState } from '@/platform/app-state'
import { store } from '@/platform/store'
import { registrations } from './registrations'

for (const [kind, sender] of Object.entries(registrations.senders)) registerSender(kind, sender)

/** The first screen has the connection and the processor to itself. */
const AFTER_FIRST_SCREEN_MS = 1500

/** What begins when somebody is signed in. Nothing of it holds up the first screen, and no failure reaches anybody. */
export function usePerson(userId: string, ready: boolean) {
  const router = useRouter()
  const before = useRef('')
  useOutboxRunner(ready ? userId : '')

  useEffect(() => {
    if (!ready || before.current === userId) return
    const timer = setTimeout(() => {
      for (const follow of registrations.person) quietly(follow(userId, before.current))
      before.current = userId
    }, AFTER_FIRST_SCREEN_MS)
    return () => clearTimeout(timer)
  }, [userId, ready])

  useEffect(() => {
    if (!ready || !userId) return
    const layAll = () => {
      for (const lay of registrations.reminders) quietly(lay(userId))
    }
    const timer = setTimeout(layAll, AFTER_FIRST_SCREEN_MS)
    const stop = onAppState((state) => state === 'active' && layAll())
    return () => {
      clearTimeout(timer)
      stop()
    }
  }, [userId, ready])

  useEffect(() => {
    if (!ready || !userId) return
    const settings = '/settings' as Href
    deletionWaits(userId).then((waits) => waits && hasPath('/settings') && router.push(settings))
  }, [userId, ready, router])
}

const quietly = (work: Promise<unknown>) => void work.catch(() => {})

/** Whether this person signed in again a moment ago to delete the account. */
async function deletionWaits(userId: string): Promise<boolean> {
  const intent = readIntent(await store.get(DELETE_INTENT_KEY).catch(() => null))
  return intent !== null && intent.uid === userId && Date.now() - intent.at < DELETE_INTENT_MS
}
