/*
 * Keeps each chat's background colour in a map that belongs to the module, so it outlives the
 * screens, with the store behind it. A choice goes to the map and its listeners at once and is
 * written to the store afterwards. The hook draws from the map and asks the store only for a key
 * that the map lacks.
 */
import { useEffect, useSyncExternalStore } from 'react'
import { store } from '@/platform/store'

// What a chat is read on at night, on this phone.

export const WALLPAPERS: { label: string; colour: string | null }[] = [
  { label: 'Default', colour: null },
  { label: 'Onyx', colour: '#0E0D10' },
  { label: 'Plum', colour: '#1A1420' },
  { label: 'Forest', colour: '#101A18' },
  { label: 'Wine', colour: '#1C1418' },
  { label: 'Slate', colour: '#14181F' },
]

const known = new Map<string, string | null>()
const listeners = new Set<() => void>()

function show(key: string, colour: string | null) {
  known.set(key, colour)
  for (const listener of listeners) listener()
}

const keyOf = (uid: string, chatId: string) => `wendlow:chat:wallpaper:${uid}:${chatId}`

export function chooseWallpaper(uid: string, chatId: string, colour: string | null) {
  const key = keyOf(uid, chatId)
  show(key, colour)
  // Not kept, it stays for this visit.
  void (colour ? store.set(key, colour) : store.remove(key)).catch(() => {})
}

const subscribe = (listener: () => void) => {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

/** Null for the page's own colour, which also stands by day. */
export function useWallpaper(uid: string, chatId: string): string | null {
  const key = keyOf(uid, chatId)
  const colour = useSyncExternalStore(subscribe, () => known.get(key))
  useEffect(() => {
    // Asks for the key and not its value: null is an answer too, and a chat without a colour
    // needn't be read again.
    if (known.has(key)) return
    const read = (kept: string | null) => {
      const isOne = WALLPAPERS.some((one) => one.colour === kept)
      // A choice made while the store was being read stands, and a kept colour that isn't in the
      // list counts as null.
      if (!known.has(key)) show(key, isOne ? kept : null)
    }
    store.get(key).then(read, () => {})
  }, [key])
  return colour ?? null
}
