/*
 * Ties methods and paths to the handlers for signing in, for accounts, sessions and
 * authenticators, and for the local mail pages. The entries are built by one helper, which lets
 * them be called with any token. So a handler that needs a signed-in caller has to find that out
 * itself.
 */
import type { Route } from '../http.ts'
import { changeUser, readUser, signOut } from './account.ts'
import { confirm } from './confirmation.ts'
import { enrol, factor } from './factors.ts'
import { authorize, callback, idToken } from './google.ts'
import { mailPage, mailsTo } from './mail.ts'
import { askForCode, recover, resend, signUp, token, verifyCode } from './sign-in.ts'

const route = (method: string, prefix: string, handle: Route['handle']): Route => ({
  method,
  prefix,
  // Signing in and out must work with a token that has ended, and a browser brings no key.
  anyToken: true,
  handle,
})

/**
 * `/auth/v1/confirm` takes `*` because the mailed link is first opened with GET and its form then
 * posted. `/mail/` ends in a slash because an address follows, which `mailsTo` cuts off the path.
 */
export const authRoutes: Route[] = [
  route('POST', '/auth/v1/otp', askForCode),
  route('POST', '/auth/v1/signup', signUp),
  route('POST', '/auth/v1/recover', recover),
  route('POST', '/auth/v1/resend', resend),
  route('POST', '/auth/v1/verify', verifyCode),
  route('POST', '/auth/v1/token', token),
  route('GET', '/auth/v1/authorize', authorize),
  route('POST', '/auth/v1/callback', callback),
  route('*', '/auth/v1/confirm', confirm),
  route('GET', '/auth/v1/user', readUser),
  route('PUT', '/auth/v1/user', changeUser),
  route('POST', '/auth/v1/logout', signOut),
  route('POST', '/auth/v1/factors', enrol),
  route('*', '/auth/v1/factors/', factor),
  route('POST', '/google/id-token', idToken),
  route('GET', '/mail', mailPage),
  route('GET', '/mail/', mailsTo),
]
