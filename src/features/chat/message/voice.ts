import { useSyncExternalStore } from 'react'
import { chatMediaPath, signChatMedia } from '@/core/files/chat-media'
import { openPlayer, type Player } from '@/platform/audio'
import { tap, warn } from '@/ui/haptics'
import { toast } from '@/ui/motion/toast'
import type { ChatMessage } from '../thread/chat-message'
import { showAsFile } from './shown-as'

// The voices of a chat: one is heard at a time.

/** Pressed, but not heard yet, it counts as playing. */
type Voice = { id: string; isPlaying: boolean; isHeard: boolean }

let voice: Voice | null = null
let player: Player | null = null
/** Of this one it isn't sure yet whether it can't be played, or has only broken off on its way. */
let failedOnce = ''
const listeners = new Set<() => void>()

function show(next: Voice | null) {
  voice = next
  for (const listener of listeners) listener()
}

function fail() {
  stopVoice()
  warn()
  toast.show({ text: "Couldn't play this voice note", ms: 1800 })
}

/** Plays a message's voice, and pauses and resumes it. */
export async function toggleVoice({ id, mediaUrl, file }: Pick<ChatMessage, 'id' | 'mediaUrl' | 'file'>) {
  tap()
  if (voice?.id === id) {
    if (!voice.isHeard) stopVoice()
    else if (voice.isPlaying) player?.pause()
    else player?.resume()
    return
  }
  stopVoice()
  const pressed = { id, isPlaying: true, isHeard: false }
  show(pressed)
  const uri = file?.uri ?? (await signChatMedia(mediaUrl))
  // Another one was pressed, or the chat was left, while this one had its address signed.
  if (voice !== pressed) return
  if (!uri) return fail()
  player = openPlayer(({ isPlaying, finished, failed, unreadable }) => {
    if (voice?.id !== id) return
    if (unreadable) {
      if (failedOnce === id) void showAsFile(chatMediaPath(mediaUrl))
      failedOnce = id
    }
    if (failed) return fail()
    if (finished) return stopVoice()
    // Another app may pause it, too.
    if (isPlaying || voice.isHeard) show({ id, isPlaying, isHeard: true })
  })
  player.play(uri)
}

/** For when the chat is left, or somebody begins to record. */
export function stopVoice() {
  player?.close()
  player = null
  if (voice) show(null)
}

/** One that was taken back while it is heard has no button left that would stop it. */
export function stopGone(isThere: (id: string) => boolean) {
  if (voice && !isThere(voice.id)) stopVoice()
}

const subscribe = (listener: () => void) => {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

/** Whether this message is being heard. */
export const useIsPlaying = (id: string): boolean =>
  useSyncExternalStore(subscribe, () => voice?.id === id && voice.isPlaying)
