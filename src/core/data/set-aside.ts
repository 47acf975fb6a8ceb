import { store } from '@/platform/store'

/**
 * Copies a stored text that can't be read before its place is written anew: it may hold a person's words. The new key
 * holds the old one, so it goes when the account or its drafts go.
 */
export const setAside = (key: string, text: string): Promise<void> =>
  store.set(`wendlow:unreadable:${Date.now()}:${key}`, text)
