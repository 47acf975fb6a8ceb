import { useSyncExternalStore } from 'react'
import { chatMediaPath, chatMediaSize } from '@/core/files/chat-media'
import type { ChatMessage } from '../thread/chat-message'
import { type Media, mediaOf } from './message-rules'

// Pictures and sounds that are there, but can't be shown or played here, such as a HEIC in most browsers, or a damaged JPEG: they
// are files then, to be saved and opened elsewhere.

/** How many bytes each has, by its path. */
const files = new Map<string, number>()
const listeners = new Set<() => void>()

/** For what couldn't be shown or played. It may be the connection's fault: only a file that is there is one. */
export async function showAsFile(path: string | null) {
  const bytes = path && !files.has(path) ? await chatMediaSize(path) : null
  if (!path || bytes === null) return
  files.set(path, bytes)
  for (const listener of listeners) listener()
}

const subscribe = (listener: () => void) => {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

/** What a message shows of what was sent along, and how many bytes that has, where it is known. */
export function useShownAs(message: Pick<ChatMessage, 'content' | 'mediaUrl' | 'file'>): {
  media: Media | null
  bytes?: number
} {
  const path = chatMediaPath(message.mediaUrl) ?? ''
  const bytes = useSyncExternalStore(subscribe, () => files.get(path))
  return bytes === undefined ? { media: mediaOf(message) } : { media: 'file', bytes }
}
