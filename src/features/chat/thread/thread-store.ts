import { clearedKey, readCleared } from '@/core/chat-cleared'
import type { Answer } from '@/core/data/answer'
import { copiesOf, forgetCopiesAbout, keepCopy, readCopy } from '@/core/data/copies'
import { serverNow } from '@/core/data/server-clock'
import { store } from '@/platform/store'
import { reactionLanded } from '@/ui/emoji/reactions'
import type { ChatMessage, ThreadKey } from './chat-message'
import { isGone, merge, mergeNews, newestChange } from './merge'
import { readMessages } from './rows'
import { keepUnsent, readUnsent } from './unsent'

// A thread outlives its screen, so that a chat opens at once and an answer finds the thread that it was asked for.

export type ThreadState = {
  /** What is shown, oldest first: without what was taken back, hidden or cleared. */
  messages: readonly ChatMessage[]
  /**
   * loading: there is nothing to show yet. failed: there is nothing, and the server didn't answer. closed: one isn't in this
   * chat, or no longer.
   */
  state: 'loading' | 'ready' | 'failed' | 'closed'
  /** What stands above the oldest message that is shown. */
  older: 'more' | 'loading' | 'failed' | 'none'
  /** The server has answered since somebody opened the thread: until then its newest messages may be missing. */
  isFresh: boolean
  /** The server couldn't be reached when it was last asked. */
  isCutOff: boolean
  /** What was said up to then was cleared on this phone: what stands around the messages doesn't show it either. */
  clearedUntil: string
}

/** What is shown of a message while its change is being written. Null: it is out of sight. */
export type Change = (message: ChatMessage) => ChatMessage | null

type Thread = {
  key: ThreadKey
  held: readonly ChatMessage[]
  /** The held ones begin with the chat's first message. */
  isWhole: boolean
  /** When the newest page was last read as a whole. */
  pagedAt: number
  /** The last account's end that had taken messages out of the chat by then: no change tells of those. */
  thinnedAt: string | null
  /**
   * Up to which change the server has told all. What came by itself, live or as the answer to a send, moves it not: while the
   * line was dead, others may have written before it.
   */
  toldTo: string | null
  /** Of each message, what is being written of it. */
  changes: Map<string, readonly Change[]>
  shown: ThreadState
  listeners: Set<() => void>
  opened: Promise<void> | null
  refreshing: Promise<void> | null
  refreshAgain: boolean
  readsOlder: boolean
  saving: ReturnType<typeof setTimeout> | undefined
  asking: ReturnType<typeof setTimeout> | undefined
}

export const PAGE = 40
/** More changes than this at once, and the newest page is read anew. */
const MOST_CHANGES = 200
/** Further up than this, nobody stays whose messages are read anew. */
const MOST_ANEW = 1000
const KEPT_MESSAGES = 200
const KEPT_THREADS = 40
const DAY_MS = 86_400_000
/** A write that took this long is told late: its moment lies before that of rows that came earlier. */
const SLOWEST_WRITE_MS = 10_000
const SAVED_AFTER_MS = 600
const SAID_AFTER_MS = 300
/** Who looks at a thread that couldn't be read needn't do anything about it. */
const ASKED_AGAIN_MS = 4000

export const NOTHING: ThreadState = {
  messages: [],
  state: 'loading',
  older: 'more',
  isFresh: false,
  isCutOff: false,
  clearedUntil: '',
}
const threads = new Map<string, Thread>()

type ChatKey = Pick<ThreadKey, 'uid' | 'kind' | 'id'>
/** Messages that somebody doesn't see, though they are there: hidden by themselves, or taken down. */
const outOfSight = new Map<string, Set<string>>()
/** By chat: those that the server told of. */
const toldOutOfSight = new Map<string, readonly string[]>()
const sightOf = ({ uid, kind }: ChatKey) => `${uid}:${kind}`
/** Up to when somebody has cleared a chat on this phone. */
const cleared = new Map<string, string>()

const nameOf = ({ kind, id, channelId }: ThreadKey) => `chat:${kind}:${id}:${channelId ?? ''}`
const chatOf = ({ uid, kind, id }: ChatKey) => `${uid}:${kind}:${id}`
const placeOf = (key: ThreadKey) => `${key.uid}:${nameOf(key)}`

/** The thread of a key, begun where there is none. Whatever others have held on this phone goes. */
export function threadOf(key: ThreadKey): Thread {
  const place = placeOf(key)
  const known = threads.get(place)
  if (known) return known
  for (const [other, thread] of threads) if (thread.key.uid !== key.uid) threads.delete(other)
  const thread: Thread = {
    key,
    held: [],
    isWhole: false,
    pagedAt: 0,
    thinnedAt: null,
    toldTo: null,
    changes: new Map(),
    shown: NOTHING,
    listeners: new Set(),
    opened: null,
    refreshing: null,
    refreshAgain: false,
    readsOlder: false,
    saving: undefined,
    asking: undefined,
  }
  threads.set(place, thread)
  return thread
}

export function onThread(key: ThreadKey, listener: () => void): () => void {
  const thread = threadOf(key)
  thread.listeners.add(listener)
  return () => {
    thread.listeners.delete(listener)
    if (thread.listeners.size === 0) thread.shown = { ...thread.shown, isFresh: false }
  }
}

/** The threads of a chat that something shows just now. */
export const threadsInView = (chat: ChatKey): ThreadKey[] =>
  threadsOf(chat).flatMap(({ key, listeners }) => (listeners.size > 0 ? key : []))

const threadsOf = (chat: ChatKey) => [...threads.values()].filter(({ key }) => chatOf(key) === chatOf(chat))

/** The thread in which a message stands: an edit may be begun in one channel and saved in another. */
export const homeOf = (key: ThreadKey, id: string): ThreadKey =>
  [threadOf(key), ...threadsOf(key)].find(({ held }) => held.some((message) => message.id === id))?.key ?? key

/** Takes messages out of sight, wherever they stand. */
export function putOutOfSight(chat: ChatKey, ids: readonly string[]) {
  const hidden = outOfSight.get(sightOf(chat)) ?? new Set()
  const added = ids.filter((id) => !hidden.has(id))
  if (added.length === 0) return
  for (const id of added) hidden.add(id)
  outOfSight.set(sightOf(chat), hidden)
  for (const thread of threadsOf(chat)) {
    // The answers to them are drawn anew as well: they quote them no more.
    thread.shown = { ...thread.shown, messages: [...thread.shown.messages] }
    show(thread)
  }
}

/** All of a chat that the server keeps out of sight just now. What it did before and doesn't any more was given back. */
export function setOutOfSight(chat: ChatKey, ids: readonly string[]) {
  const now = new Set(ids)
  const back = (toldOutOfSight.get(chatOf(chat)) ?? []).filter((id) => !now.has(id))
  toldOutOfSight.set(chatOf(chat), ids)
  for (const id of back) outOfSight.get(sightOf(chat))?.delete(id)
  putOutOfSight(chat, ids)
  if (back.length > 0) for (const thread of threadsOf(chat)) show(thread)
}

/** By chat, when an account's end last took messages out of it, as the server has told. */
const thinned = new Map<string, string | null>()

/**
 * Somebody's messages have gone with their account. Whatever shows the chat reads it anew, and all else once it is opened, if
 * it was last read before. The moment is the server's, and is only ever compared with what it told before.
 */
export function setThinned(chat: ChatKey, at: string | null) {
  thinned.set(chatOf(chat), at)
  for (const thread of threadsOf(chat))
    if (thread.listeners.size > 0 && thread.thinnedAt !== at) void refresh(thread.key)
}

/** Whether somebody hid a message, or staff took it down: an answer to it doesn't show it either. */
export const isHidden = (key: ChatKey, id: string): boolean => !!outOfSight.get(sightOf(key))?.has(id)

export const isOutOfSight = (key: ThreadKey, { id, createdAt }: Pick<ChatMessage, 'id' | 'createdAt'>): boolean =>
  isHidden(key, id) || createdAt <= (cleared.get(chatOf(key)) ?? '')

/** What was said up to this moment isn't shown any more, also where the phone still holds it. */
export function clearUntil(chat: ChatKey, at: string) {
  if (at <= (cleared.get(chatOf(chat)) ?? '')) return
  cleared.set(chatOf(chat), at)
  for (const thread of threadsOf(chat)) show(thread)
}

/** Deleted up to this moment, maybe on another phone: this one keeps nothing of it either. */
export async function forgetUntil(chat: ChatKey, at: string): Promise<void> {
  clearUntil(chat, at)
  await copiesHeld(chat)
  const stays = ({ sending, createdAt }: ChatMessage) => !!sending || createdAt > at
  for (const thread of threadsOf(chat)) {
    if (thread.held.every(stays)) continue
    thread.held = thread.held.filter(stays)
    thread.isWhole = true
    show(thread, { older: 'none' })
    saveSoon(thread)
  }
  for (const { name, copy } of await readCopies(chat)) {
    const messages = copy.value.messages.filter(stays)
    if (messages.length === copy.value.messages.length) continue
    await keepCopy(chat.uid, name, { ...copy.value, messages, isWhole: true }, undefined, { savedAt: copy.savedAt })
  }
}

/** For who has just read all their direct chats, each with the moment up to which they deleted it: of others nothing stays. */
export async function forgetDeleted(uid: string, chats: ReadonlyMap<string, string | null | undefined>): Promise<void> {
  const start = `${copiesOf(uid)}chat:dm:`
  const kept = (await store.keys(start).catch(() => [])).map((key) => key.slice(start.length).split(':')[0] ?? '')
  const held = [...threads.values()].flatMap(({ key }) => (key.uid === uid && key.kind === 'dm' ? key.id : []))
  for (const id of new Set([...kept, ...held])) {
    const chat = { uid, kind: 'dm', id } as const
    const until = chats.get(id)
    if (until) await forgetUntil(chat, until)
    // One that is open may have begun since.
    else if (!chats.has(id) && threadsInView(chat).length === 0) await closeThread(chat)
  }
}

/**
 * Clears a chat on this phone, with all its channels: what comes from now on is shown, whatever the phone's clock says, and
 * however late the server answers. Those that aren't open may have the newest words, of which it knows, or the copies on this
 * phone. Answers up to when.
 */
export async function clearChat(chat: ChatKey): Promise<string | undefined> {
  const until = serverNow()
  const clear = async (messages: readonly ChatMessage[]) => {
    const last = messages.reduce((at, { sending, createdAt }) => (!sending && createdAt > at ? createdAt : at), '')
    clearUntil(chat, last)
    if (last && last === cleared.get(chatOf(chat))) await store.set(clearedKey(chat), last)
  }
  await clear(threadsOf(chat).flatMap(({ held }) => held))
  const copied = (await readCopies(chat)).flatMap(({ copy }) => copy.value.messages)
  const newest = await readMessages({ ...chat, channelId: null }, { until, most: 1 })
  await clear(newest.state === 'ready' ? newest.value : copied)
  return cleared.get(chatOf(chat))
}

/** Whether a chat's last words were cleared on this phone: a list of chats doesn't show them either. */
export async function wasCleared(chat: ChatKey, at: string | null): Promise<boolean> {
  const until = cleared.get(chatOf(chat)) ?? (await readCleared(chat))
  return !!at && !!until && at <= until
}

async function readCopies(chat: ChatKey) {
  const start = copiesOf(chat.uid)
  const keys = await store.keys(start + nameOf({ ...chat, channelId: null })).catch(() => [])
  const names = keys.map((key) => key.slice(start.length))
  const copies = await Promise.all(names.map(async (name) => ({ name, copy: await readCopy<Kept>(chat.uid, name) })))
  return copies.flatMap(({ name, copy }) => (Array.isArray(copy?.value?.messages) ? { name, copy } : []))
}

export const shownOf = (key: ThreadKey): ThreadState => threadOf(key).shown

/** Draws the thread anew from what is held and what is being written. */
export function show(thread: Thread, state: Partial<Omit<ThreadState, 'messages'>> = {}) {
  const { held, changes, key } = thread
  const now = held.flatMap((message) => {
    if (isGone(message) || (!message.sending && isOutOfSight(key, message))) return []
    const changed = (changes.get(message.id) ?? []).reduce<ChatMessage | null>(
      (now, change) => now && change(now),
      message,
    )
    return changed ?? []
  })
  // That older ones are on their way, say, changes no message: the list then needn't look at each.
  const before = thread.shown.messages
  const isSame = now.length === before.length && now.every((message, at) => message === before[at])
  const messages = isSame ? before : now
  // What was cleared has nothing above it that would be shown.
  const clearedUntil = cleared.get(chatOf(key)) ?? ''
  const isCleared = held.some(({ sending, createdAt }) => !sending && createdAt <= clearedUntil)
  thread.shown = { ...thread.shown, ...state, messages, clearedUntil, ...(isCleared && { older: 'none' }) }
  for (const listener of thread.listeners) listener()
}

/**
 * Puts what came into the thread, and keeps it for the next time. A change of a message that the phone doesn't hold is
 * `onlyKnown`: it comes with its page.
 */
export function take(key: ThreadKey, came: readonly ChatMessage[], { onlyKnown = false } = {}) {
  const thread = threadOf(key)
  const known = onlyKnown && new Set(thread.held.map(({ id }) => id))
  const wanted = known ? came.filter(({ id }) => known.has(id)) : came
  if (wanted.length === 0) return
  thread.held = mergeNews(thread.held, wanted, thread.isWhole)
  show(thread)
  saveSoon(thread)
  // What goes out is only here: the app may end the next moment.
  if (wanted.some(({ sending, file, mediaUrl }) => sending && (file || mediaUrl))) void keepUnsent(key, thread.held)
}

/** Takes messages out that were never sent. */
export function drop(key: ThreadKey, id: string) {
  const thread = threadOf(key)
  thread.held = thread.held.filter((message) => message.id !== id || !message.sending)
  show(thread)
  saveSoon(thread)
}

/** Shows a change at once, for as long as it is being written. */
export async function whileChanging<T>(
  key: ThreadKey,
  id: string,
  change: Change,
  write: () => Promise<T>,
): Promise<T> {
  const thread = threadOf(key)
  const others = () => (thread.changes.get(id) ?? []).filter((one) => one !== change)
  thread.changes.set(id, [...others(), change])
  show(thread)
  try {
    return await write()
  } finally {
    const left = others()
    if (left.length > 0) thread.changes.set(id, left)
    else thread.changes.delete(id)
    show(thread)
  }
}

type Kept = Pick<Thread, 'isWhole' | 'pagedAt'> &
  Partial<Pick<Thread, 'toldTo' | 'thinnedAt'>> & { messages: ChatMessage[] }

function saveSoon(thread: Thread) {
  clearTimeout(thread.saving)
  thread.saving = setTimeout(() => void save(thread), SAVED_AFTER_MS)
}

async function save({ key, held, isWhole, pagedAt, thinnedAt, toldTo }: Thread) {
  await keepUnsent(key, held)
  const sent = held.filter((message) => !message.sending && !isGone(message))
  const messages = sent.slice(-KEPT_MESSAGES)
  const copy: Kept = { messages, isWhole: isWhole && messages.length === sent.length, pagedAt, thinnedAt, toldTo }
  // A circle's chat goes with the circle, also where only the chat was ever opened.
  const of = key.kind === 'circle' ? `circle:${key.id}` : null
  if (pagedAt) await keepCopy(key.uid, nameOf(key), copy, { name: 'chat', keep: KEPT_THREADS }, { of })
}

/** Shows a thread: what the phone has of it at once, then what the server says. */
export function openThread(key: ThreadKey): Promise<void> {
  const thread = threadOf(key)
  if (thread.shown.state === 'closed') show(thread, { state: 'loading', older: 'more' })
  return refresh(key)
}

/** What the phone keeps of a thread. Whatever comes before it is read would pass for older than it. */
const keptRead = (thread: Thread): Promise<void> => {
  thread.opened ??= readKept(thread)
  return thread.opened
}

/** Until then a copy that is being read could bring back what is about to go. */
const copiesHeld = (chat: ChatKey) => Promise.all(threadsOf(chat).map(({ opened }) => opened))

async function readKept(thread: Thread) {
  const { key } = thread
  const [copy, unsent, clearedAt] = await Promise.all([
    readCopy<Kept>(key.uid, nameOf(key)),
    readUnsent(key),
    readCleared(key),
  ])
  if (clearedAt) clearUntil(key, clearedAt)
  if (copy && Array.isArray(copy.value?.messages)) {
    thread.held = merge(copy.value.messages, thread.held)
    thread.isWhole = copy.value.isWhole
    thread.pagedAt = copy.value.pagedAt
    thread.thinnedAt = copy.value.thinnedAt ?? null
    thread.toldTo = copy.value.toldTo ?? null
  }
  thread.held = merge(unsent, thread.held)
  // What was sent meanwhile was kept without them.
  if (unsent.length > 0) saveSoon(thread)
  if (thread.held.length > 0) show(thread, { state: 'ready', older: thread.isWhole ? 'none' : 'more' })
}

/** Asks what has changed since the phone last heard. Calls that come while one is under way end in one more. */
export function refresh(key: ThreadKey): Promise<void> {
  const thread = threadOf(key)
  if (thread.refreshing) {
    thread.refreshAgain = true
    return thread.refreshing
  }
  const run = async () => {
    // The live line may be quicker than the phone, and a copy that comes during the answer would pass for newer than it.
    await keptRead(thread)
    do {
      thread.refreshAgain = false
      await readNews(thread)
    } while (thread.refreshAgain)
    thread.refreshing = null
  }
  thread.refreshing = run()
  return thread.refreshing
}

/** By message, when the last press on a reaction was stored. */
const reactedAt = new Map<string, number>()

/** What is being read at this moment may not know of it yet: it is read once more. */
export function tellReacted(thread: Thread, id: string) {
  reactedAt.set(id, Date.now())
  if (thread.refreshing) thread.refreshAgain = true
}

/** An answer with the reactions that were stored since it was asked for. */
const withPressed = ({ held }: Thread, asked: number, came: ChatMessage[]): ChatMessage[] =>
  came.map((message) => {
    const known = (reactedAt.get(message.id) ?? 0) >= asked && held.find(({ id }) => id === message.id)
    return known ? { ...message, reactions: known.reactions } : message
  })

async function readNews(thread: Thread) {
  const { key } = thread
  const asked = Date.now()
  const { toldTo } = thread
  const told = thinned.get(chatOf(key))
  const thinnedAt = told === undefined ? thread.thinnedAt : told
  const isRecent = Date.now() - thread.pagedAt < DAY_MS
  if (toldTo && isRecent && thinnedAt === thread.thinnedAt) {
    const changedSince = new Date(Date.parse(toldTo) - SLOWEST_WRITE_MS).toISOString()
    const news = await readMessages(key, { changedSince, most: MOST_CHANGES })
    if (news.state !== 'ready') return notRead(thread, news)
    if (news.value.length < MOST_CHANGES) {
      const known = thread.held
      thread.held = mergeNews(known, withPressed(thread, asked, news.value), thread.isWhole)
      thread.toldTo = newestChange(news.value) ?? toldTo
      celebrate(known, thread.held, key.uid)
      show(thread, { state: 'ready', isFresh: true, isCutOff: false })
      return saveSoon(thread)
    }
  }
  const problem = await readAnew(thread, isRecent)
  if (problem) return notRead(thread, problem)
  thread.pagedAt = Date.now()
  thread.thinnedAt = thinnedAt
  show(thread, { state: 'ready', older: thread.isWhole ? 'none' : 'more', isFresh: true, isCutOff: false })
  saveSoon(thread)
}

/**
 * Reads the newest page in place of what is held. Where that reaches further up without a gap, so does what is read: whoever
 * reads there stays there, and nothing stands there that was taken back. Answers what went wrong.
 */
async function readAnew(thread: Thread, canStay: boolean): Promise<Answer<unknown> | null> {
  let from: string | undefined
  let read = null as Pick<Thread, 'held' | 'isWhole' | 'toldTo'> | null
  while (true) {
    const before = new Set(thread.held.map(({ id }) => id))
    const asked = Date.now()
    const most = from === undefined ? PAGE : MOST_ANEW
    const page = await readMessages(thread.key, { ...(from && { since: from }), most })
    if (page.state !== 'ready') return page
    if (from && page.value.length === most) break
    const first = page.value[0]?.createdAt ?? from ?? ''
    // What came while the page was on its way may be newer than the page.
    const stays = ({ id, createdAt, sending }: ChatMessage) => sending || (!before.has(id) && createdAt >= first)
    const isWhole: boolean = from === undefined ? page.value.length < PAGE : thread.isWhole || !!read?.isWhole
    // What was read further up came later, and with it no newer word.
    const toldTo: string | null = read ? read.toldTo : newestChange(page.value)
    read = { held: merge(thread.held.filter(stays), withPressed(thread, asked, page.value)), isWhole, toldTo }
    const top = topOf(thread)?.createdAt
    const ids = new Set(page.value.map(({ id }) => id))
    const isJoined = thread.held.some(({ id, sending }) => !sending && ids.has(id))
    if (!canStay || !isJoined || !top || top >= (from ?? first)) break
    from = top
  }
  if (read) Object.assign(thread, read)
  return null
}

/** Others' reactions move as they come. */
function celebrate(before: readonly ChatMessage[], now: readonly ChatMessage[], uid: string) {
  const known = new Map(before.map((message) => [message.id, message]))
  for (const message of now) {
    const had = known.get(message.id)?.reactions
    if (!had || had === message.reactions) continue
    for (const { userId, emoji } of message.reactions) {
      const isNew = userId !== uid && !had.some((one) => one.userId === userId && one.emoji === emoji)
      if (isNew) reactionLanded(message.id, emoji)
    }
  }
}

function notRead(thread: Thread, answer: Answer<unknown>) {
  const isCutOff = answer.state === 'failed' && answer.why === 'offline'
  show(thread, { isCutOff, ...(thread.shown.state === 'loading' && { state: 'failed' }) })
  clearTimeout(thread.asking)
  if (answer.state !== 'failed') return
  thread.asking = setTimeout(() => thread.listeners.size > 0 && void refresh(thread.key), ASKED_AGAIN_MS)
}

/** The oldest message that is held, to which older ones are joined. */
const topOf = (thread: Thread) => thread.held.find(({ sending }) => !sending)

/** Reads the page above what is held. */
export async function loadOlder(key: ThreadKey): Promise<void> {
  const thread = threadOf(key)
  if (thread.readsOlder || !topOf(thread) || thread.isWhole || thread.shown.older === 'none') return
  thread.readsOlder = true
  // Mostly the page is there before anybody has scrolled up to it, and saying so draws the chat once more.
  const wait = thread.shown.older === 'failed' ? 0 : SAID_AFTER_MS
  const notice = setTimeout(() => show(thread, { older: 'loading' }), wait)
  const older = await readOlder(thread)
  clearTimeout(notice)
  thread.readsOlder = false
  show(thread, { older })
}

/** Answers what stands above the oldest message then. */
async function readOlder(thread: Thread): Promise<ThreadState['older']> {
  let most = PAGE
  while (true) {
    const oldest = topOf(thread)
    if (!oldest || thread.isWhole) return thread.isWhole ? 'none' : 'more'
    const known = new Set(thread.held.map(({ id }) => id))
    const page = await readMessages(thread.key, { until: oldest.createdAt, most })
    if (page.state !== 'ready') return 'failed'
    // The newest page has taken the place of all that this one was to stand above.
    if (topOf(thread)?.createdAt !== oldest.createdAt) continue
    // A page may hold nothing new where many were written in one moment.
    const isLast = page.value.length < most
    if (!isLast && page.value.every(({ id }) => known.has(id))) {
      most *= 2
      continue
    }
    // The copy on the phone ends before them.
    if (thread.held.length < KEPT_MESSAGES) saveSoon(thread)
    thread.held = merge(thread.held, page.value)
    thread.isWhole = isLast
    return isLast ? 'none' : 'more'
  }
}

/** Adds messages that end at the one that was the oldest. False: it isn't held any more, and they would leave a gap. */
export function addAbove(key: ThreadKey, messages: readonly ChatMessage[], oldest?: ChatMessage): boolean {
  const thread = threadOf(key)
  if (oldest && !thread.held.some(({ id }) => id === oldest.id)) return false
  thread.held = merge(thread.held, messages)
  show(thread)
  return true
}

/** One isn't in this chat any more, or has deleted it: the phone keeps nothing of it. */
export async function closeThread(key: ChatKey): Promise<void> {
  await copiesHeld(key)
  for (const thread of threadsOf(key)) {
    clearTimeout(thread.saving)
    thread.held = thread.held.filter(({ sending }) => sending)
    thread.pagedAt = 0
    thread.toldTo = null
    show(thread, { state: 'closed', older: 'none' })
  }
  await forgetCopiesAbout(key.uid, key.id)
}
