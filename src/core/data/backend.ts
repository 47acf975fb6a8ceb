import { createClient, isAuthApiError } from '@supabase/supabase-js'
import '@/platform/crypto'
import { keepingSession, keptSession, SESSION_KEY, sessionStore, withNewToken } from '../session/kept-session'
import { settings } from '../settings'
import { tellingWrites } from './changed'
import { patientFetch } from './patient-fetch'
import type { Database } from './schema.gen'
import { readingTogether } from './together'

/** The one client of the hosted backend. */
export const backend = createClient<Database>(settings.backendUrl, settings.backendKey, {
  auth: {
    storage: sessionStore,
    storageKey: SESSION_KEY,
    persistSession: true,
    autoRefreshToken: true,
    // Links are the root navigator's: no address may sign anybody in by itself.
    detectSessionInUrl: false,
    flowType: 'pkce',
  },
  // Offline, a screen shows its copy at once; the client's own retries would hold it back for seven seconds.
  db: { retry: false },
  global: { fetch: tellingWrites(readingTogether(withNewToken(keepingSession(patientFetch), renew))) },
})

/**
 * Where another phone has ended this session, no new token comes. The client would keep it until the old one's hour is over, and go
 * on showing what nobody here may see any more.
 */
async function renew(refused: string): Promise<void> {
  const before = await keptSession()
  // Another request has been faster: its new token would be renewed once more.
  if (before?.access_token !== refused) return
  // With the kept token: one that the phone had no room for must never go out.
  const { error } = await backend.auth.refreshSession(before)
  // Another tab may have got a new one meanwhile.
  const isSame = (await keptSession())?.refresh_token === before.refresh_token
  if (isAuthApiError(error) && isSame) await backend.auth.signOut({ scope: 'local' })
}

/** For names known only at run time: a table of the schema, untyped. */
// biome-ignore lint/suspicious/noExplicitAny: the one untyped door
export const anyTable = (name: string) => (backend as any).from(name)

/** What the schema doesn't have, or doesn't allow: tables of an older server, and of features that are still to come. */
export const otherTable = anyTable
