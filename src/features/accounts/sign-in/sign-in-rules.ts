export type Mode = 'start' | 'code' | 'password'

/** What the sign-in service, the network and the phone's store say about a refusal; every part may be missing. */
export type Refusal = { name?: string; message?: string; code?: string | number; status?: number }

export const isEmail = (text: string) => /\S+@\S+\.\S+/.test(text.trim())
export const isCode = (text: string) => /^\d{6,10}$/.test(text.trim())
export const isPassword = (text: string) => text.length >= 6

type Test = (refusal: { name?: string; message: string; code: string; status?: number }) => boolean

/** The first that fits names the sentence. */
const SENTENCES: [key: string, test: Test][] = [
  [
    'login.err.credentials',
    ({ code, message }) => code === 'invalid_credentials' || message.includes('invalid login credentials'),
  ],
  ['login.err.unconfirmed', ({ code, message }) => code === 'email_not_confirmed' || message.includes('not confirmed')],
  ['login.err.exists', ({ code, message }) => code === 'user_already_exists' || message.includes('already registered')],
  [
    'login.err.tooMany',
    ({ code, message, status }) => status === 429 || code.includes('rate_limit') || message.includes('rate limit'),
  ],
  ['login.err.weak', ({ code, message }) => code === 'weak_password' || message.includes('password should')],
  [
    'login.err.email',
    ({ code, message }) => code === 'email_address_invalid' || /invalid email|unable to validate email/.test(message),
  ],
  ['login.err.full', ({ name, message }) => name === 'QuotaExceededError' || message.includes('disk is full')],
  ['login.err.offline', ({ message, status }) => /network|fetch/.test(message) || status === 0],
]

/** The key of the sentence that tells a person why it didn't work. */
export function plainError(error?: Refusal | null): string {
  const refusal = {
    name: error?.name,
    message: error?.message?.toLowerCase() ?? '',
    // A browser's store gives numbers.
    code: String(error?.code ?? '').toLowerCase(),
    status: error?.status,
  }
  return SENTENCES.find(([, test]) => test(refusal))?.[0] ?? 'login.err.other'
}

/** Whether a mail went to this address a moment ago. The same code also stands for a service that sends none any more. */
export const isJustSent = ({ code, message = '' }: Refusal) =>
  code === 'over_email_send_rate_limit' && /only request this after/i.test(message)

/** A parameter of a link's query or fragment. One that isn't validly encoded throws. */
export function extractParam(url: string, name: string): string | null {
  const value = new RegExp(`[?&#]${name}=([^&#]+)`).exec(url)?.[1]
  return value === undefined ? null : decodeURIComponent(value)
}

/** The texts above the card. */
export function headOf(mode: Mode, creating: boolean): { head: string; sub: string } {
  if (mode === 'code') return { head: 'login.head.code', sub: 'login.sub.code' }
  if (mode === 'start') return { head: 'login.head.start', sub: 'login.sub.start' }
  return creating
    ? { head: 'login.head.signup', sub: 'login.sub.signup' }
    : { head: 'login.head.back', sub: 'login.sub.password' }
}
