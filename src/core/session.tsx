import type { Session } from '@supabase/supabase-js'
import { createContext, type ReactNode, useContext, useEffect, useState } from 'react'
import { backend } from './backend'
import { settings } from './settings'

export type SessionState = { session: Session | null; loading: boolean }

const SessionContext = createContext<SessionState>({ session: null, loading: true })

export function SessionProvider({ children }: { children: ReactNode }) {
  const [state, setState] = useState<SessionState>({ session: null, loading: true })

  useEffect(() => {
    const read = backend.auth.getSession()
    read.then(
      ({ data }) => setState({ session: data.session, loading: false }),
      () => setState({ session: null, loading: false }),
    )
    const { data } = backend.auth.onAuthStateChange((_event, session) => setState((now) => ({ ...now, session })))
    return () => data.subscription.unsubscribe()
  }, [])

  return <SessionContext.Provider value={state}>{children}</SessionContext.Provider>
}

export const useSession = () => useContext(SessionContext)

/** The signed-in person's id, or an empty text. */
export const useUserId = () => useSession().session?.user.id ?? ''

/** Whether to show the founder areas. It grants nothing: the server decides what an administrator may do. */
export function isAdmin(email?: string, userId?: string): boolean {
  if (settings.founderUserIds.length > 0 && userId) return settings.founderUserIds.includes(userId)
  return email ? settings.builtinAdmins.includes(email.trim().toLowerCase()) : false
}
