import { oneAtATime } from '@/core/data/one-at-a-time'
import { setAside } from '@/core/data/set-aside'
import { store } from '@/platform/store'

// What a person reported is hidden from them, on this phone only.

const MOST = 500

const keyOf = (uid: string) => `wendlow:hidden:${uid}`
const inTurn = oneAtATime()

/** By person: what is hidden, and whether the phone's list is in it. Until it is, nothing is written over that list. */
const memory = new Map<string, { items: Set<string>; isRead: boolean }>()

async function known(uid: string) {
  const held = memory.get(uid) ?? { items: new Set<string>(), isRead: false }
  memory.set(uid, held)
  if (held.isRead) return held
  try {
    const text = await store.get(keyOf(uid))
    const stored = text === null ? [] : await parse(uid, text)
    const newer = [...held.items]
    held.items.clear()
    for (const item of [...stored, ...newer]) held.items.add(item)
    held.isRead = true
  } catch {
    // Read again the next time.
  }
  return held
}

async function parse(uid: string, text: string): Promise<string[]> {
  try {
    const items = JSON.parse(text)
    if (Array.isArray(items)) return items.filter((item) => typeof item === 'string')
  } catch {}
  await setAside(keyOf(uid), text)
  return []
}

/** The set stays the same while the app runs: whoever holds it sees at once what is added. */
export const loadHidden = (uid: string): Promise<ReadonlySet<string>> => inTurn(async () => (await known(uid)).items)

export const hideForMe = (uid: string, type: string, id: string): Promise<void> =>
  inTurn(async () => {
    const { items, isRead } = await known(uid)
    items.add(`${type}:${id}`)
    for (const oldest of [...items].slice(0, -MOST)) items.delete(oldest)
    // A full disk: it stays hidden while the app runs.
    if (isRead) await store.set(keyOf(uid), JSON.stringify([...items])).catch(() => {})
  })

export const isHidden = (hidden: ReadonlySet<string> | null | undefined, type: string, id: string): boolean =>
  hidden?.has(`${type}:${id}`) ?? false
