/**
 * Keys of the phone's store that belong to a person without holding their id. Those that do hold it are found by it;
 * these are found here, one line a key: the code that writes them may never have been loaded when the account goes. A
 * key that ends in a colon stands for all that begin so.
 *
 * What belongs to the phone itself stays out: the look, the language, the notification settings, caches.
 */
export const KEYS_OF_ACCOUNT: readonly string[] = [
  'wendlow.emojiUsage.v1',
  'wendlow.emoji.tone.v1',
  'wendlow.sealMoments.v1',
  'wendlow.keptCard.lastDay',
  'wendlow.sidebar.pinned',
  'wendlow:habit-remind:',
  'wendlow:delete-intent',
  'wendlow:picking',
]

/** Of these, what would remind the next person who signs in on this phone: it goes at every sign-out. */
export const KEYS_OF_SESSION: readonly string[] = ['wendlow:skin:photo-nudge']

export const isOneOf = (keys: readonly string[], key: string): boolean =>
  keys.some((own) => (own.endsWith(':') ? key.startsWith(own) : key === own))
