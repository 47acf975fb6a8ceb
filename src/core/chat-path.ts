type ChatLink = {
  kind: 'circle' | 'dm'
  id: string
  /** Stands in the header from the first moment on. */
  title?: string | null
  /** With whom a direct chat is. */
  peerId?: string | null
  username?: string | null
  /** The channel of a circle. */
  channel?: string | null
  /** The message that one is led to. */
  focus?: string | null
}

/** The path of a chat, for whoever leads there. `hasPath()` tells whether the app has chats. */
export function chatPath({ id, ...told }: ChatLink): string {
  const query = Object.entries(told).flatMap(([key, value]) => (value ? `${key}=${encodeURIComponent(value)}` : []))
  return `/chat/${encodeURIComponent(id)}?${query.join('&')}`
}
