import { type Href, useRouter } from 'expo-router'
import { useEffect, useRef } from 'react'
import { whenAtRest } from '@/core/data/at-rest'
import { registerSender } from '@/core/data/outbox'
import { useOutboxRunner } from '@/core/data/use-outbox'
import { hasPath } from '@/core/paths'
import { DELETE_INTENT_KEY, DELETE_INTENT_MS, readIntent } from '@/features/accounts/delete-intent'
import { onAppState } from '@/platform/app-state'
import { store } from '@/platform/store'
import { registrations } from './registrations'

for (const [kind, sender] of Object.entries(registrations.senders)) registerSender(kind, sender)

/** What begins when somebody is signed in, once the screen is at rest. No failure of it reaches anybody. */
export function usePerson(userId: string, ready: boolean) {
  const router = useRouter()
  const before = useRef('')
  useOutboxRunner(ready ? userId : '')

  useEffect(() => {
    if (!ready || before.current === userId) return
    return whenAtRest(() => {
      for (const follow of registrations.person) quietly(follow(userId, before.current))
      before.current = userId
    })
  }, [userId, ready])

  useEffect(() => {
    if (!ready || !userId) return
    const layAll = () => {
      for (const lay of registrations.reminders) quietly(lay(userId))
    }
    const leave = whenAtRest(layAll)
    const stop = onAppState((state) => state === 'active' && layAll())
    return () => {
      leave()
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
