import { useEffect, useRef, useState } from 'react'
import { store } from '@/platform/store'

const KEY = 'wendlow.emojiUsage.v1'
const RECENT = 32
const FREQUENT = 16

type Usage = { emoji: string; count: number; lastUsedAt: number }
export type EmojiUsage = Record<string, Usage>

/** Reads the stored record; what can't be read is an empty one. */
export function readUsage(text: string | null): EmojiUsage {
  try {
    const value: unknown = JSON.parse(text ?? '')
    if (typeof value !== 'object' || value === null || Array.isArray(value)) return {}
    return Object.fromEntries(Object.entries(value).filter(([, usage]) => isUsage(usage)))
  } catch {
    return {}
  }
}

const isUsage = (value: Usage | null) =>
  typeof value?.emoji === 'string' && Number.isFinite(value.count) && Number.isFinite(value.lastUsedAt)

export const countPick = (usage: EmojiUsage, emoji: string, now: number): EmojiUsage => ({
  ...usage,
  [emoji]: { emoji, count: (usage[emoji]?.count ?? 0) + 1, lastUsedAt: now },
})

export function usageLists(usage: EmojiUsage): { recentEmojis: string[]; frequentEmojis: string[] } {
  const newest = Object.values(usage).sort((a, b) => b.lastUsedAt - a.lastUsedAt)
  const most = [...newest].sort((a, b) => b.count - a.count)
  return {
    recentEmojis: newest.slice(0, RECENT).map(({ emoji }) => emoji),
    frequentEmojis: most.slice(0, FREQUENT).map(({ emoji }) => emoji),
  }
}

// Two pickers may be open at once, and a pick may come before the record has been read: everything that touches the
// stored record waits for what came before it, and a pick is counted onto what is stored by then.
let last: Promise<unknown> = Promise.resolve()

function inTurn<T>(work: () => Promise<T>): Promise<T> {
  const mine = last.then(work)
  last = mine.catch(() => {})
  return mine
}

const load = () => inTurn(async () => readUsage(await store.get(KEY)))

/** Counts a pick onto what is stored by now. */
export const keepPick = (emoji: string, now: number) =>
  inTurn(async () => {
    const usage = countPick(readUsage(await store.get(KEY)), emoji, now)
    await store.set(KEY, JSON.stringify(usage))
    return usage
  })

/** The emoji picked on this phone. Each picker holds its own copy, read when it is first shown. */
export function useRecentEmojis() {
  const [usage, setUsage] = useState<EmojiUsage>({})
  const [ready, setReady] = useState(false)
  const there = useRef(true)

  useEffect(() => {
    there.current = true
    const show = (stored?: EmojiUsage) => {
      if (!there.current) return
      if (stored) setUsage((picked) => ({ ...stored, ...picked }))
      setReady(true)
    }
    load().then(show, () => show())
    return () => {
      there.current = false
    }
  }, [])

  const recordEmoji = async (emoji: string) => {
    const now = Date.now()
    setUsage((shown) => countPick(shown, emoji, now))
    // A failed write is not reported: the picker shows the pick for as long as it is open.
    const stored = await keepPick(emoji, now).catch(() => null)
    if (stored && there.current) setUsage(stored)
  }

  const clearRecentEmojis = async () => {
    setUsage({})
    await inTurn(() => store.remove(KEY)).catch(() => {})
  }

  return { ...usageLists(usage), ready, recordEmoji, clearRecentEmojis }
}
