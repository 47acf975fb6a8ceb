import { useMemo } from 'react'
import { useLoad } from '@/core/data/use-load'
import { useToday } from '@/core/day/use-today'
import { useUserId } from '@/core/session/session'
import { derivePact, type Pact } from './pact'
import { loadPacts } from './pacts-store'

/**
 * The person's pacts as they stand today, also past midnight under an open screen: all of them, or those of one direct chat.
 * `show` puts a pact with a change of one's own on the screen, ahead of the server.
 */
export function usePacts(conversationId?: string) {
  const uid = useUserId()
  const today = useToday()
  const { data, change, ...load } = useLoad(
    uid ? `pacts:${uid}:${today}:${conversationId ?? ''}` : null,
    () => loadPacts(uid, today, conversationId),
    ['mutual_streaks', 'mutual_streak_logs'],
    conversationId ? undefined : 'pacts',
  )
  const found = data?.state === 'ready' ? data.value : null
  const pacts = useMemo(() => (found?.pacts ?? []).map((pact) => derivePact(pact, uid, today)), [found, uid, today])
  return {
    ...load,
    uid,
    today,
    pacts,
    invites: found?.invites ?? [],
    /** "older": a pact can only be logged there, and begins in a chat. Null until something has loaded. */
    server: data && (data.state === 'missing' ? 'none' : data.value.ready ? 'ready' : 'older'),
    show: (pact: Pact) =>
      change((before) => {
        if (before.state !== 'ready') return before
        const pacts = before.value.pacts.map((one) => (one.id === pact.id ? pact : one))
        return { ...before, value: { ...before.value, pacts } }
      }),
  }
}
