import type { BrowserReturn } from './browser'

export type { BrowserReturn } from './browser'

export const callbackAddress = `${globalThis.location?.origin ?? ''}/auth-callback`

/**
 * In the browser the page itself goes to the sign-in address and comes back by the callback address, where the app
 * starts anew. Only somebody who steps back gets an answer here.
 */
export function openSignIn(url: string): Promise<BrowserReturn> {
  return new Promise((resolve) => {
    addEventListener('pageshow', (event) => event.persisted && resolve({ kind: 'closed' }), { once: true })
    location.assign(url)
  })
}

export const openPage = async (url: string): Promise<void> => {
  open(url, '_blank', 'noopener')
}
