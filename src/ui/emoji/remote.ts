import { useSyncExternalStore } from 'react'
import { whenAtRest } from '@/core/data/at-rest'
import { backend } from '@/core/data/backend'
import { store } from '@/platform/store'
import type { EmojiKey } from './keys'
import { REMOTE_MS } from './remote-lengths'

const SEEN_KEY = 'wendlow.emoji.remote.v1'
/** Where this file is, the others are. */
const PROBE: EmojiKey = '1f600'

/** What this run knows of the animations in the bucket. Replaced as a whole, never changed. */
export type Remote = { ready: boolean; failed: ReadonlySet<EmojiKey> }

let remote: Remote = { ready: false, failed: new Set() }
let asked = false
const listeners = new Set<() => void>()

function change(next: Remote) {
  remote = next
  for (const listener of listeners) listener()
}

const fileOf = (key: EmojiKey) => backend.storage.from('emoji').getPublicUrl(`v1/${key}.webp`).data.publicUrl

async function probe() {
  if ((await store.get(SEEN_KEY).catch(() => null)) === '1') return change({ ...remote, ready: true })
  // The first time ever the app's own animations do for another second.
  await new Promise<void>((done) => whenAtRest(done))
  const { ok } = await fetch(fileOf(PROBE), { method: 'HEAD' })
  if (!ok) return
  change({ ...remote, ready: true })
  await store.set(SEEN_KEY, '1')
}

function subscribe(listener: () => void) {
  listeners.add(listener)
  if (!asked && Object.keys(REMOTE_MS).length > 0) {
    asked = true
    // Without an answer the app's own animations serve until it starts again.
    probe().catch(() => {})
  }
  return () => void listeners.delete(listener)
}

export const currentRemote = () => remote

export const useRemote = () => useSyncExternalStore(subscribe, currentRemote, currentRemote)

/** Whether the animations in the bucket are known to work. */
export const useRemoteEmoji = () => useRemote().ready

export const hasRemote = (key: EmojiKey) => Object.hasOwn(REMOTE_MS, key)

export function remoteFor(key: EmojiKey, known: Remote = remote): { url: string; ms: number } | undefined {
  const ms = REMOTE_MS[key]
  return known.ready && ms && !known.failed.has(key) ? { url: fileOf(key), ms } : undefined
}

/** Gives a file up for this run. */
export function markFailed(key: EmojiKey) {
  if (!remote.failed.has(key)) change({ ...remote, failed: new Set([...remote.failed, key]) })
}
