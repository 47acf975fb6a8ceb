import { type Href, useRouter } from 'expo-router'
import { useEffect } from 'react'
import { whenAtRest } from '@/core/data/at-rest'
import { registerSenders } from '@/core/data/outbox-senders'
import { useLineRunner } from '@/core/data/use-line'
import { useOutboxRunner } from '@/core/data/use-outbox'
import { useToday } from '@/core/day/use-today'
import { hasPath } from '@/core/paths'
import { noteSession, tellOwed, tellSession } from '@/core/session/follow'
import { DELETE_INTENT_KEY, DELETE_INTENT_MS, readIntent } from '@/features/accounts/delete-intent'
import { onAppState } from '@/platform/app-state'
import { store } from '@/platform/store'
import { toast } from '@/ui/motion/toast'

registerSenders()

/** What begins when somebody is signed in, once the screen is at rest. No failure of it reaches anybody. */
export function usePerson(userId: string, ready: boolean) {
  const router = useRouter()
  const today = useToday()
  useOutboxRunner(ready ? userId : '')
  useLineRunner(tellOwed)

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new day asks for what it owes
  useEffect(() => {
    if (!ready) return
    noteSession(userId)
    const tell = () => whenAtRest(() => tellSession(userId))
    let callOff = tell()
    const stop = onAppState((state) => {
      callOff()
      if (state === 'active') callOff = tell()
    })
    return () => {
      callOff()
      stop()
    }
  }, [userId, ready, today])

  useEffect(() => (userId ? toast.leave : undefined), [userId])

  useEffect(() => {
    if (!ready || !userId) return
    const settings = '/settings' as Href
    deletionWaits(userId).then((waits) => waits && hasPath('/settings') && router.push(settings))
  }, [userId, ready, router])
}

/** Whether this person signed in again a moment ago to delete the account. */
async function deletionWaits(userId: string): Promise<boolean> {
  const intent = readIntent(await store.get(DELETE_INTENT_KEY).catch(() => null))
  return intent !== null && intent.uid === userId && Date.now() - intent.at < DELETE_INTENT_MS
}
