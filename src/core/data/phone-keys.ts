import { joined } from '../joins'

/**
 * Keys of the phone's store that belong to a person without holding their id. Those that do hold it are found by it; a
 * feature names its others in its `joins.ts`, since the code that writes them may never have been loaded when the account
 * goes. Here stand those that belong to no feature.
 *
 * What belongs to the phone itself stays out: the look, the language, the notification settings, the menu's pins, caches.
 */
const OWN = [
  'wendlow.emojiUsage.v1',
  'wendlow.emoji.tone.v1',
  'wendlow.sealMoments.v1',
  'wendlow.keptCard.lastDay',
  'wendlow:picking',
]

/** What the home-screen widgets know of a person: it goes with the account, and at every sign-out. */
const OF_WIDGETS = ['wendlow.widgets.snapshot.v1', 'wendlow.widgets.mood.v1']

/** Tells the keys that go with a person's account. */
export async function keysOfAccount(userId: string): Promise<(key: string) => boolean> {
  const named = await Promise.all(
    joined('keys').map(async ({ account = [], accountOf }) => [
      ...account,
      ...((await accountOf?.(userId).catch(() => [])) ?? []),
    ]),
  )
  const keys = [...OWN, ...OF_WIDGETS, ...named.flat()]
  return (key) => key.includes(userId) || isOneOf(keys, key)
}

/** What would remind the next person who signs in on this phone: it goes whenever a session ends. */
export const isOfSession = (key: string): boolean =>
  isOneOf([...OF_WIDGETS, ...joined('keys').flatMap(({ session = [] }) => session)], key)

const isOneOf = (keys: readonly string[], key: string): boolean =>
  keys.some((own) => (own.endsWith(':') ? key.startsWith(own) : key === own))
