import { store } from '@/platform/store'
import { inTurnWithTabs } from '@/platform/tabs'
import { uuidv4 } from '../ids'
import { joined } from '../joins'
import { isSameSignIn, keptSession } from '../session/kept-session'
import { forgetSent } from './just-sent'
import { oneAtATime } from './one-at-a-time'
import { setAside } from './set-aside'

/** A write on its way to the server. There is at most one for each kind and key. */
export type OutboxItem<Data = unknown> = {
  /** New for every queueing, also when it replaces an older write. */
  id: string
  kind: string
  key: string
  queuedAt: string
  tries: number
  /** In conflict with the server: it waits for the person to settle it, and is never sent by itself. */
  held: boolean
  /** Nobody is told that it waits: it takes something back. */
  isQuiet?: true
  data: Data
}

type Queueing = {
  /** What waits under this kind and the same key goes at the same moment: it is taken back, or written anew. */
  insteadOf?: string
  /** When a screen says that it waits: at once, only after no answer has come, or never. */
  tells?: 'late' | 'never'
}

/**
 * 'partly' gives what is still to send. 'offline' ends the pass. Senders may meet a write again whose answer got lost,
 * so each writes under ids of its own.
 */
export type SenderAnswer = { status: 'sent' | 'held' | 'offline' | 'retry' } | { status: 'partly'; data: unknown }

// biome-ignore lint/suspicious/noExplicitAny: each kind knows its own data
export type OutboxSender = (userId: string, item: OutboxItem<any>) => Promise<SenderAnswer>

const senders = new Map<string, OutboxSender>()
const listeners = new Set<() => void>()
const sending = new Set<string>()
const wanted = new Set<string>()
/** Answers that the store refused to take. Asking again would write twice. */
const unstored = new Map<string, SenderAnswer>()
/** Queued a moment ago, and perhaps about to be answered. With what ends that. */
const expected = new Map<string, ReturnType<typeof setTimeout>>()
const ownTurn = oneAtATime()
/** Whoever reads the outbox to write it anew is alone with it: another tab's writes would be lost. */
const inTurn = <T>(step: () => Promise<T>) => ownTurn(() => inTurnWithTabs('wendlow:outbox', step))

const passes = new Map<string, Promise<void>>()
/** For these people nothing more is sent. */
const resting = new Set<string>()
const ANSWER_WAIT_MS = 3000
const EXPECT_MS = 8000

/** Ends a person's sending before they leave this phone. A write that is on its way has a moment to come back. */
export async function restOutbox(uid: string): Promise<void> {
  if (!uid) return
  resting.add(uid)
  wanted.delete(uid)
  const pass = passes.get(uid)
  if (pass) {
    await new Promise<void>((resolve) => {
      const timer = setTimeout(resolve, ANSWER_WAIT_MS)
      void pass.then(() => {
        clearTimeout(timer)
        resolve()
      })
    })
  }
}

/** They stay after all, or have come back. */
export const wakeOutbox = (uid: string) => void resting.delete(uid)

export function registerSender(kind: string, sender: OutboxSender) {
  senders.set(kind, sender)
}

export function onOutboxChange(listener: () => void): () => void {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

function tellChange() {
  for (const listener of listeners) listener()
}

export const isSending = (uid: string) => sending.has(uid)

// Signing out finds a person's unsaved writing by the word "draft" and their id.
const keyOf = (uid: string) => `wendlow:outbox:draft:${uid}`

const isItem = (entry: Partial<OutboxItem> | null): entry is OutboxItem =>
  typeof entry?.id === 'string' && typeof entry.kind === 'string'

function parse(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return null
  }
}

async function read(uid: string): Promise<OutboxItem[]> {
  const text = await store.get(keyOf(uid))
  if (text === null) return []
  const entries = parse(text)
  const items = Array.isArray(entries) ? entries.filter(isItem) : []
  if (!Array.isArray(entries) || items.length < entries.length) {
    await setAside(keyOf(uid), text)
    await write(uid, items)
  }
  return items
}

const write = (uid: string, items: OutboxItem[]): Promise<void> =>
  items.length > 0 ? store.set(keyOf(uid), JSON.stringify(items)) : store.remove(keyOf(uid))

/** What waits, in the order of its queueing. */
export async function outboxOf(uid: string): Promise<OutboxItem[]> {
  if (!uid) return []
  const items = await inTurn(() => read(uid)).catch(() => [])
  latest = { uid, items }
  return items
}

let latest: { uid: string; items: OutboxItem[] } = { uid: '', items: [] }

/** What waited when this phone last looked: a screen begins with it, so that nothing on it moves a moment later. */
export const knownOutbox = (uid: string): OutboxItem[] => (latest.uid === uid ? latest.items : [])

/** Whether a person is told that it waits. */
export const isToldOf = ({ id, held, isQuiet }: OutboxItem): boolean => !held && !isQuiet && !expected.has(id)

function stopExpecting(...ids: string[]) {
  const late = ids.filter((id) => expected.has(id))
  for (const id of late) {
    clearTimeout(expected.get(id))
    expected.delete(id)
  }
  if (late.length > 0) tellChange()
}

/** Keeps a write to send it soon, in the place of an older one of the same kind and key. False: it wasn't stored. */
export async function queueWrite(
  uid: string,
  kind: string,
  key: string,
  data: unknown,
  { insteadOf, tells }: Queueing = {},
): Promise<boolean> {
  if (!uid) return false
  const id = uuidv4()
  const isReplaced = (other: OutboxItem) => other.kind === insteadOf && other.key === key
  const step = inTurn(async () => {
    const items = (await read(uid)).filter((other) => !isReplaced(other))
    const item: OutboxItem = { id, kind, key, queuedAt: new Date().toISOString(), tries: 0, held: false, data }
    if (tells === 'never') item.isQuiet = true
    const place = items.findIndex((other) => other.kind === kind && other.key === key)
    const older = items[place]
    if (tells === 'late' && !(older && isToldOf(older))) {
      expected.set(
        id,
        setTimeout(() => stopExpecting(id), EXPECT_MS),
      )
    }
    if (place < 0) items.push(item)
    else items[place] = item
    await write(uid, items)
    forgetSent(isReplaced)
  })
  const stored = await step.then(
    () => true,
    () => false,
  )
  tellChange()
  if (stored) setTimeout(() => flushOutbox(uid), 0)
  return stored
}

export async function dropWrite(uid: string, kind: string, key: string): Promise<void> {
  if (!uid) return
  const step = inTurn(async () => {
    const items = await read(uid)
    const rest = items.filter((item) => item.kind !== kind || item.key !== key)
    if (rest.length < items.length) await write(uid, rest)
  })
  await step.catch(() => {})
  tellChange()
}

/** Whether a stored outbox holds nothing that somebody wrote: what takes something back has no words, nor has a switch. */
export function hasNoWords(text: string): boolean {
  const items = parse(text)
  return (
    Array.isArray(items) &&
    items.length > 0 &&
    items.every((item) => item?.isQuiet === true || typeof item?.data === 'boolean')
  )
}

/**
 * Forgets what a person wrote, and keeps what takes something back: without that, what they have deleted would stay on the server.
 * Answers the key under which it waits for them.
 */
export async function keepTakenBack(uid: string): Promise<string> {
  const step = inTurn(async () => {
    await write(uid, (await read(uid)).flatMap(takingBack))
    return keyOf(uid)
  })
  return step.catch(() => '')
}

/** What of a write is still to be sent without its words. One that is held has met the server, and taken back before what it had to. */
function takingBack(item: OutboxItem): OutboxItem[] {
  if (item.isQuiet) return [item]
  const [first] = item.held ? [] : joined('takesBack').flatMap((kinds) => kinds[item.kind]?.(item.data as never) ?? [])
  return first ? [{ ...item, ...first, id: uuidv4(), isQuiet: true }] : []
}

/** Sends what waits, one after another. Asked while a pass runs, one more pass follows it. */
export async function flushOutbox(uid: string): Promise<void> {
  if (!uid || resting.has(uid)) return
  if (sending.has(uid)) {
    wanted.add(uid)
    return
  }
  const pass = sendAll(uid)
  passes.set(uid, pass)
  await pass
  if (wanted.delete(uid)) void flushOutbox(uid)
}

async function sendAll(uid: string): Promise<void> {
  sending.add(uid)
  tellChange()
  try {
    await inTurnWithTabs(`wendlow:outbox:${uid}`, () => sendEach(uid))
  } catch {
    // The store refused an answer: the next pass brings it again.
  } finally {
    sending.delete(uid)
    tellChange()
  }
}

/** What got no answer last. The line may be there all the same, and only too slow for a recording. */
let unanswered = ''

async function sendEach(uid: string): Promise<void> {
  const items = await outboxOf(uid)
  const isLast = ({ kind }: OutboxItem) => kind === unanswered
  // What says something in order is of one kind.
  for (const { id } of [...items.filter((item) => !isLast(item)), ...items.filter(isLast)]) {
    // Read again at each turn: what was dropped or replaced meanwhile isn't sent any more.
    const item = (await outboxOf(uid)).find((other) => other.id === id)
    if (resting.has(uid)) break
    if (!item || item.held || (await send(uid, item)) !== 'offline') continue
    unanswered = item.kind
    break
  }
}

async function send(uid: string, item: OutboxItem): Promise<SenderAnswer['status'] | undefined> {
  const sender = senders.get(item.kind)
  if (!sender) {
    stopExpecting(item.id)
    return undefined
  }
  const answer = unstored.get(item.id) ?? (await ask(sender, uid, item))
  // Without a line nothing else is answered either.
  if (answer.status === 'offline') {
    stopExpecting(...expected.keys())
    return answer.status
  }
  unstored.set(item.id, answer)
  await inTurn(() => settle(uid, item.id, answer))
  unstored.delete(item.id)
  stopExpecting(item.id)
  tellChange()
  return answer.status
}

/**
 * What is sent goes out as whoever is signed in. To somebody else, or to nobody, the server says that there is nothing to
 * delete or to write over: that settles nothing, and the write waits until its own person is back.
 */
async function ask(sender: OutboxSender, uid: string, item: OutboxItem): Promise<SenderAnswer> {
  const before = await keptSession()
  if (before?.user.id !== uid) return { status: 'offline' }
  const answer = await sender(uid, item).catch(() => ({ status: 'retry' as const }))
  const now = await keptSession().catch(() => before)
  return isSameSignIn(before, now) ? answer : { status: 'offline' }
}

async function settle(uid: string, id: string, answer: SenderAnswer): Promise<void> {
  const items = await read(uid)
  const item = items.find((other) => other.id === id)
  // Dropped or replaced while it was on its way: the answer is nobody's.
  if (!item) return forgetSent((one) => one.id === id)
  if (answer.status === 'sent')
    return write(
      uid,
      items.filter((other) => other !== item),
    )
  if (answer.status === 'held') item.held = true
  else item.tries += 1
  if (answer.status === 'partly') item.data = answer.data
  return write(uid, items)
}
