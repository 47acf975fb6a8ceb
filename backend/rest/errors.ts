import { type Answer, Refusal } from '../http.ts'

type DatabaseError = Error & { code?: string; detail?: string; hint?: string }

/** Statuses by error code or its beginning, longest first; any other refusal of the database is 400. */
const STATUSES: [string, number][] = [
  ...([
    ['23503', 409],
    ['23505', 409],
    ['25006', 405],
    ['42883', 404],
    ['42P01', 404],
    ['42P17', 500],
    ['53400', 500],
  ] as const),
  ...([
    ['P0001', 400],
    ['P0', 500],
    ['08', 503],
    ['53', 503],
    ['54', 500],
    ['57', 500],
    ['58', 500],
  ] as const),
  ...([
    ['25', 500],
    ['28', 403],
    ['40', 500],
    ['55', 500],
    ['XX', 500],
  ] as const),
] as [string, number][]

/** The answer to a statement that the database refused. */
export function refusedBy(error: unknown, role: string): Answer {
  if (error instanceof Refusal) throw error
  const { code, message, detail, hint } = error as DatabaseError
  if (!code) throw error
  const status = statusOf(code, role)
  if (status >= 500) console.error(code, message)
  return { status, body: { code, message, details: detail ?? null, hint: hint ?? null } }
}

function statusOf(code: string, role: string): number {
  // The way in is to sign in, so an app that isn't asks for that first.
  if (code === '42501') return role === 'anon' ? 401 : 403
  // A procedure may name the status itself.
  if (/^PT[1-5]\d\d$/.test(code)) return Number(code.slice(2))
  return STATUSES.find(([start]) => code.startsWith(start))?.[1] ?? 400
}

export function unknown(status: number, code: string, message: string, hint: string | null = null): Refusal {
  return new Refusal(status, { code, message, details: null, hint })
}
