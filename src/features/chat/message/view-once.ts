import { useEffect, useSyncExternalStore } from 'react'
import { type Answer, ask, failed } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { failureWords } from '@/core/data/failure-words'
import { loadChatMedia } from '@/core/files/chat-media'
import { store } from '@/platform/store'
import { bump, warn } from '@/ui/haptics'
import { toast } from '@/ui/motion/toast'
import type { ChatKind, ChatMessage } from '../thread/chat-message'

// Photos that are seen once. An opened one shows until its chat is left; it is held in memory alone.

const OVER = "This photo can't be opened any more"

/** An opened photo has an address; "seen" was opened on an earlier visit. */
export type ViewOnce = 'unknown' | 'unseen' | 'opening' | 'seen' | { uri: string }

const photos = new Map<string, ViewOnce>()
const listeners = new Set<() => void>()

function show(key: string, photo: ViewOnce) {
  photos.set(key, photo)
  for (const listener of listeners) listener()
}

const keyOf = (uid: string, id: string) => `wendlow:viewonce:${uid}:${id}`

/** What the phone knows of a photo. */
export async function viewOnceOf(uid: string, id: string): Promise<ViewOnce> {
  const key = keyOf(uid, id)
  const seen = photos.has(key) || (await store.get(key).catch(() => null))
  if (!photos.has(key)) show(key, seen ? 'seen' : 'unseen')
  return photos.get(key) ?? 'unknown'
}

/** Opens somebody else's photo. Whoever loses the connection over it may open it again for some minutes. */
export async function openViewOnce(uid: string, chat: { kind: ChatKind; id: string }, { id, mediaUrl }: ChatMessage) {
  const key = keyOf(uid, id)
  if (photos.get(key) !== 'unseen') return
  bump()
  openedIn.set(key, chat.id)
  show(key, 'opening')
  const allowed = await ask(backend.rpc('open_view_once', { _kind: chat.kind, _id: id }))
  const file = allowed.state === 'failed' ? allowed : isOver(allowed) ? failed('gone') : await loadChatMedia(mediaUrl)
  // The chat was left meanwhile: whoever comes back soon can still open it.
  if (photos.get(key) !== 'opening') return
  if (file.state === 'ready') {
    await store.set(key, new Date().toISOString()).catch(() => {})
    show(key, { uri: file.value })
    // Should it not arrive, the server shuts the file by itself some minutes later.
    await ask(backend.rpc('close_view_once', { _id: id }))
    return
  }
  show(key, 'unseen')
  warn()
  const offline = "Couldn't open this photo. Check your connection and try again."
  toast.show({ text: failureWords(file, { offline, gone: OVER, otherwise: OVER }) })
}

const isOver = (allowed: Answer<unknown>) => allowed.state === 'ready' && allowed.value === false

/** By photo, the chat. */
const openedIn = new Map<string, string>()
/** By chat, how many screens show it: one may stand below the other. */
const screens = new Map<string, number>()

/** For as long as a chat isn't left. Then what was opened in it is gone; other chats may have been looked at meanwhile. */
export function holdOpened(chat: string): () => void {
  screens.set(chat, (screens.get(chat) ?? 0) + 1)
  return () => {
    const left = (screens.get(chat) ?? 1) - 1
    screens.set(chat, left)
    if (left > 0) return
    for (const [key, place] of openedIn) {
      if (place !== chat) continue
      openedIn.delete(key)
      photos.delete(key)
    }
  }
}

const subscribe = (listener: () => void) => {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

/** For a message that isn't such a photo, nobody is asked about. */
export function useViewOnce(uid: string, id: string): ViewOnce {
  const key = keyOf(uid, id)
  const photo = useSyncExternalStore(subscribe, () => photos.get(key) ?? 'unknown')
  useEffect(() => {
    if (uid && photo === 'unknown') void viewOnceOf(uid, id)
  }, [photo, uid, id])
  return photo
}
