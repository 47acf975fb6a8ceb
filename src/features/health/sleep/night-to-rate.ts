import { useSyncExternalStore } from 'react'

type Asked = { uid: string; night: string; day: string }

let asked: Asked | null = null
const listeners = new Set<() => void>()
const shown = () => asked

function subscribe(listener: () => void) {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

function put(next: Asked | null) {
  asked = next
  for (const listener of listeners) listener()
}

/** Asks how a night was, also whoever has left by now and comes back on the same day. */
export const askHowItWas = (next: Asked) => put(next)

/** It has been said, or the night is gone. */
export function askNoMore(night: string) {
  if (asked?.night === night) put(null)
}

/** The night was typed anew: that entry counts from now on, and so does what is said of it. */
export function askOfTyped({ id, over }: { id: string; over: string[] }) {
  if (asked && over.includes(asked.night)) put({ ...asked, night: id })
}

export function useNightToRate(uid: string, today: string): string | null {
  const now = useSyncExternalStore(subscribe, shown, shown)
  return now?.uid === uid && now.day === today ? now.night : null
}
