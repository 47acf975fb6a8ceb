import { store } from '@/platform/store'

const PREFIX = 'wendlow:unreadable:'

/**
 * Copies a stored text that can't be read before its place is written anew: it may hold a person's words. The new key
 * holds the old one, so it goes when the account or its drafts go.
 */
export const setAside = (key: string, text: string): Promise<void> => store.set(`${PREFIX}${Date.now()}:${key}`, text)

export const isSetAside = (key: string): boolean => key.startsWith(PREFIX)

/** What was set aside of a person's, for the copy of their data: nothing else in the app can show it. */
export async function setAsideOf(uid: string): Promise<{ set_aside_at: string; text: string }[]> {
  const keys = (await store.keys(PREFIX)).filter((key) => uid && key.includes(uid))
  return Promise.all(
    keys.map(async (key) => ({
      set_aside_at: new Date(Number.parseInt(key.slice(PREFIX.length), 10)).toISOString(),
      text: (await store.get(key)) ?? '',
    })),
  )
}
