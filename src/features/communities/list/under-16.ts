import { store } from '@/platform/store'

// Whoever says that they are under 16 doesn't see peer support on this phone. Nothing of it goes to the server.

const keyOf = (uid: string) => `wendlow:support:under16:${uid}`

export const isUnder16 = async (uid: string): Promise<boolean> =>
  (await store.get(keyOf(uid)).catch(() => null)) === '1'

export const keepUnder16 = (uid: string): Promise<unknown> => store.set(keyOf(uid), '1').catch(() => {})
