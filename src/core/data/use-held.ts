import { useInsertionEffect, useState } from 'react'

/** What screens show, by its key, with how many do: a page may be opened once more above itself. */
const shown = new Map<string, { one: unknown; screens: number }>()

export const heldUnder = <One>(key: string) => shown.get(key)?.one as One | undefined

/** For as long as a screen shows it, it is what others find under the key. Answers how to let go of it. */
export function hold(key: string, one: unknown): () => void {
  const held = shown.get(key)
  const mine = held && held.one === one ? held : { one, screens: 0 }
  mine.screens += 1
  shown.set(key, mine)
  return () => {
    mine.screens -= 1
    if (mine.screens === 0 && shown.get(key) === mine) shown.delete(key)
  }
}

/** Whoever leaves while it is being saved and comes back finds the same one: else both would be sent. */
export function heldWhile<A>(key: string, one: unknown, save: () => Promise<A>): Promise<A> {
  const letGo = hold(key, one)
  return save().finally(letGo)
}

/**
 * What is written under a key: what another screen shows of it, or else what `open` makes. Two of them would each keep their
 * own half of the words, and the lower one put its half over the whole.
 */
export function useHeld<One>(key: string, open: () => One): One {
  const find = () => ({ key, one: heldUnder<One>(key) ?? open() })
  const [held, setHeld] = useState(find)
  const now = held.key === key ? held : find()
  if (now !== held) setHeld(now)
  // A list rests while another page lies over it, and its effects end: this one only with the screen itself.
  useInsertionEffect(() => hold(now.key, now.one), [now])
  return now.one
}
