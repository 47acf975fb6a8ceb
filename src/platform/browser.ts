import { openAuthSessionAsync, openBrowserAsync } from 'expo-web-browser'

export type BrowserReturn = { kind: 'returned'; url: string } | { kind: 'closed' } | { kind: 'failed' }

/** Where a browser sign-in comes back to. */
export const callbackAddress = 'wendlownative://auth-callback'

/** Opens a sign-in page inside the app and waits until the page sends the person to the callback address. */
export async function openSignIn(url: string): Promise<BrowserReturn> {
  // It rejects on a phone without a browser.
  const result = await openAuthSessionAsync(url, callbackAddress).catch(() => ({ type: 'failed' as const }))
  if (result.type === 'success') return { kind: 'returned', url: result.url }
  return result.type === 'cancel' || result.type === 'dismiss' ? { kind: 'closed' } : { kind: 'failed' }
}

/** Shows a web page inside the app. */
export const openPage = async (url: string): Promise<void> => {
  await openBrowserAsync(url)
}
