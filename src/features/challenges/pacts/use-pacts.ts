import { useMemo } from 'react'
import { withValue } from '@/core/data/answer'
import { useLoad } from '@/core/data/use-load'
import { useToday } from '@/core/day/use-today'
import { useUserId } from '@/core/session/session'
import { useLastPress } from '@/ui/screen-kit'
import { derivePact, type Pact, withMyDay } from './pact'
import { loadChatPacts, loadPacts, type Pacts, syncStoredRun, wholePact } from './pacts-store'

async function loadAll(uid: string, today: string) {
  const answer = await loadPacts(uid, today)
  // Days pass without a write: the server may still tell others of an old run.
  if (answer.state === 'ready') {
    for (const pact of answer.value.pacts) void syncStoredRun(derivePact(pact, uid, today), today)
  }
  return answer
}

/**
 * The person's pacts as they stand today, also past midnight under an open screen: all of them, or those of one direct chat.
 * `show` puts a pact with a change of one's own on the screen, ahead of the server, and `drop` takes a pact or an ask away.
 */
export function usePacts(conversationId?: string) {
  const uid = useUserId()
  const today = useToday()
  const { data, change, ...load } = useLoad(
    uid && conversationId !== '' ? `pacts:${uid}:${today}:${conversationId ?? ''}` : null,
    () => (conversationId ? loadChatPacts(uid, today, conversationId) : loadAll(uid, today)),
    ['mutual_streaks', 'mutual_streak_logs', 'blocks'],
    conversationId ? undefined : 'pacts',
  )
  const found = data?.state === 'ready' ? data.value : null
  const pacts = useMemo(
    () => (found?.pacts ?? []).map((pact) => derivePact(wholePact(pact, uid), uid, today)),
    [found, uid, today],
  )
  const ticks = useLastPress<boolean>(`pacts ${today}`)
  const withTick = (pact: Pact) => {
    const isDone = pact.mine === 'done'
    const shown = ticks.shown(pact.id, isDone)
    return shown === isDone ? pact : withMyDay(pact, uid, today, shown ? 'done' : null)
  }
  const edit = (update: (all: Pacts) => Pacts) => change((before) => withValue(before, update))
  return {
    ...load,
    uid,
    today,
    pacts: pacts.map(withTick),
    ticks,
    invites: found?.invites ?? [],
    /** "older": a pact can only be logged there, and begins in a chat. Null until something has loaded. */
    server: data && (data.state === 'missing' ? 'none' : data.value.ready ? 'ready' : 'older'),
    show: (pact: Pact) => edit((all) => ({ ...all, pacts: all.pacts.map((one) => (one.id === pact.id ? pact : one)) })),
    drop: (id: string) =>
      edit((all) => ({
        ...all,
        pacts: all.pacts.filter((one) => one.id !== id),
        invites: all.invites.filter((one) => one.id !== id),
      })),
  }
}

export type PactsPage = ReturnType<typeof usePacts>
