import type { Session } from '@supabase/supabase-js'
import { createContext, type ReactNode, useContext, useEffect, useState } from 'react'
import { backend } from '../data/backend'
import { keptSession } from './kept-session'

export type SessionState = { session: Session | null; loading: boolean }

const SessionContext = createContext<SessionState>({ session: null, loading: true })

// Looked up as soon as the app's code runs, while the first screen is being put together. The stored session will do to
// begin with: if it must be renewed, the first requests wait for that, not the screen.
const kept = keptSession().catch(() => null)

// Where it is found before anything is drawn, the first picture is already that of the right screen.
let known: SessionState = { session: null, loading: true }
kept.then((session) => {
  if (known.loading) known = { session, loading: false }
})

export function SessionProvider({ children }: { children: ReactNode }) {
  const [state, setState] = useState(known)

  useEffect(() => {
    kept.then(() => setState((now) => (now.loading ? known : now)))
    const { data } = backend.auth.onAuthStateChange((event, session) =>
      setState((now) => {
        const isKnown = !now.loading && now.session?.access_token === session?.access_token
        return isKnown && event !== 'USER_UPDATED' ? now : { session, loading: false }
      }),
    )
    return () => data.subscription.unsubscribe()
  }, [])
  useEffect(() => {
    if (!state.loading) known = state
  }, [state])

  return <SessionContext.Provider value={state}>{children}</SessionContext.Provider>
}

export const useSession = () => useContext(SessionContext)

/** The signed-in person's id, or an empty text. */
export const useUserId = () => useSession().session?.user.id ?? ''
