export const MAX_CHANNEL_NAME = 24

export const SUGGESTED_CHANNELS = [
  { name: 'plans', topic: 'What we are going to do, and when' },
  { name: 'wins', topic: 'Things that went right, however small' },
  { name: 'questions', topic: 'Ask anything here' },
  { name: 'check-in', topic: 'How today actually went' },
  { name: 'random', topic: 'Everything else' },
] as const

const RESERVED = ['everyone', 'here', 'admin', 'system']

/** The name that a typed text becomes: "Our Plans!" is "our-plans". */
export function toChannelName(typed: string): string {
  const plain = typed
    .toLowerCase()
    .trim()
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-+|-+$/g, '')
  return plain.slice(0, MAX_CHANNEL_NAME).replace(/-+$/, '')
}

/** What is wrong with a name for a new channel; null when nothing is. `taken` are the names that the circle has. */
export function channelProblem(typed: string, taken: readonly string[]): string | null {
  const name = toChannelName(typed)
  if (!name) return 'Give the channel a name using letters or numbers.'
  if (RESERVED.includes(name)) return 'That name is reserved. Pick another.'
  if (taken.some((one) => one.toLowerCase() === name)) return takenWords(typed)
  return null
}

export const takenWords = (typed: string) => `There is already a channel called ${toChannelName(typed)}.`
