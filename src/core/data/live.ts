import type { RealtimeChannel } from '@supabase/supabase-js'
import { onAppState } from '@/platform/app-state'
import { uuidv4 } from '../ids'
import { backend } from './backend'
import type { TableName } from './changed'

/** A row that somebody has written just now. Of one that was deleted only its key is certain. */
export type RowChange = {
  table: TableName
  event: 'INSERT' | 'UPDATE' | 'DELETE'
  row: Record<string, unknown>
}

/** "circle_id=eq.…" as a filter; without one all rows that the person may read. */
export type LiveRows = { table: TableName; event?: RowChange['event']; filter?: string }

type Listener = {
  change: (change: RowChange) => void
  /**
   * Whatever was told while nobody listened doesn't come again: the screen asks now for what has changed since it last heard.
   * Called when the line stands, each time that it stands again, and when the app comes back to the foreground.
   */
  catchUp: () => void
}

/** Hears of rows as they are written, for as long as a screen or its store needs them. Answers how to stop. */
export function listenToRows(wanted: readonly LiveRows[], { change, catchUp }: Listener): () => void {
  const channel = backend.channel(`rows:${uuidv4()}`, { config: { postgres_changes_options: { wait: true } } })
  for (const { table, event = '*', filter } of wanted)
    channel.on('postgres_changes', { event: event as '*', schema: 'public', table, filter }, (told) =>
      change({ table, event: told.eventType, row: told.eventType === 'DELETE' ? told.old : told.new }),
    )
  channel.subscribe((status) => status === 'SUBSCRIBED' && catchUp())
  const stopReturns = onReturn(catchUp)
  return () => {
    stopReturns()
    void backend.removeChannel(channel)
  }
}

/**
 * Hears when staff take something down in a chat, or give it back: of the row itself nothing is told to those who may read it no
 * longer. It has a line of its own, since an older server doesn't know its table.
 */
export const listenToRemovals = (filter: string | undefined, hear: () => void): (() => void) =>
  listenToRows([{ table: 'taken_down', filter }], {
    change: ({ event }) => event !== 'DELETE' && hear(),
    // It may have gone after the chat was read and before this line stood. Mostly there is none, and each is told of for a day.
    catchUp: async () => {
      const [column, id = ''] = filter?.split('=eq.') ?? []
      const any = backend.from('taken_down').select('item_id').limit(1)
      const { data } = await (column ? any.eq(column as 'circle_id', id) : any)
      if (data?.length) hear()
    },
  })

type RoomEvents = {
  /** What others send each other here, by its name. */
  hear?: Record<string, (payload: Record<string, unknown>) => void>
  /** Who is here, oneself among them. Only who asks for it is seen by the others. */
  here?: (userIds: ReadonlySet<string>) => void
  /** The server has closed the room to oneself, while the line itself stands. */
  closed?: () => void
}

export type Room = { send: (event: string, payload: Record<string, unknown>) => void; leave: () => void }

type OpenRoom = {
  channel: RealtimeChannel
  standing: boolean
  /** Its guests were told that it doesn't let them in: the client asks again and again. */
  refused: boolean
  guests: Set<RoomEvents>
  emptying?: ReturnType<typeof setTimeout>
}
const rooms = new Map<string, OpenRoom>()
/** Rooms that are being left. The client would hand out the old channel again, and with it nothing is heard any more. */
const closing = new Map<string, Promise<unknown>>()
/** For so long a line may be away before the others count as gone: it mostly comes back at once. */
const GONE_AFTER_MS = 10_000

/** Enters a guarded room: what is said there reaches whoever is in it now, and is kept nowhere. */
export function enterRoom(name: string, uid: string, events: RoomEvents): Room {
  let left = false
  void (async () => {
    while (closing.has(name)) await closing.get(name)
    if (left) return
    const room = rooms.get(name) ?? open(name, uid)
    room.guests.add(events)
    if (room.standing) greet(room, uid)
  })()
  return {
    send: (event, payload) => {
      const room = rooms.get(name)
      // Before the room stands the client would send it as a request of its own.
      if (!left && room?.standing) void room.channel.send({ type: 'broadcast', event, payload })
    },
    leave: () => {
      left = true
      const room = rooms.get(name)
      if (!room?.guests.delete(events) || room.guests.size > 0) return
      rooms.delete(name)
      clearTimeout(room.emptying)
      const forget = () => closing.delete(name)
      closing.set(name, backend.removeChannel(room.channel).then(forget, forget))
    },
  }
}

function open(name: string, uid: string): OpenRoom {
  const channel = backend.channel(name, {
    config: { private: true, broadcast: { self: false }, presence: { key: uid } },
  })
  const room: OpenRoom = { channel, standing: false, refused: false, guests: new Set() }
  rooms.set(name, room)
  channel.on('broadcast', { event: '*' }, ({ event, payload }) => {
    for (const guest of [...room.guests]) guest.hear?.[event]?.(payload ?? {})
  })
  channel.on('presence', { event: 'sync' }, () => room.standing && tellPresence(room))
  channel.subscribe((status) => {
    const hadStood = room.standing
    room.standing = status === 'SUBSCRIBED'
    clearTimeout(room.emptying)
    // Whoever is taken out while their screen still loads finds it closed already.
    const isRefused = status === 'CHANNEL_ERROR' && !room.refused
    if ((hadStood || isRefused) && !room.standing && backend.realtime.isConnected()) {
      room.refused ||= isRefused
      for (const guest of [...room.guests]) guest.closed?.()
    }
    if (room.standing) greet(room, uid)
    else if (room.guests.size > 0) room.emptying = setTimeout(tellPresence, GONE_AFTER_MS, room)
  })
  return room
}

function greet(room: OpenRoom, uid: string) {
  if (![...room.guests].some(({ here }) => here)) return
  void room.channel.track({ userId: uid, at: Date.now() })
  tellPresence(room)
}

function tellPresence({ channel, guests, standing }: OpenRoom) {
  const present = new Set(standing ? Object.keys(channel.presenceState()) : [])
  for (const guest of [...guests]) guest.here?.(present)
}

const returns = new Set<() => void>()
let stopWatching = () => {}

function onReturn(listener: () => void): () => void {
  if (returns.size === 0) {
    let waiting: ReturnType<typeof setTimeout> | undefined
    const stop = onAppState((state) => {
      clearTimeout(waiting)
      if (state !== 'active') return
      waiting = tryLine()
      for (const told of [...returns]) told()
    })
    stopWatching = () => {
      clearTimeout(waiting)
      stop()
    }
  }
  returns.add(listener)
  return () => {
    if (returns.delete(listener) && returns.size === 0) stopWatching()
  }
}

const ANSWERS_WITHIN_MS = 2000

/**
 * A line that died while the phone slept looks open, and by itself the client notices only after most of a minute. A second
 * heartbeat while the first waits for its answer makes it take a new line.
 */
function tryLine() {
  const { realtime } = backend
  if (!realtime.pendingHeartbeatRef) void realtime.sendHeartbeat()
  const asked = realtime.pendingHeartbeatRef
  return setTimeout(() => {
    if (asked && realtime.pendingHeartbeatRef === asked) void realtime.sendHeartbeat()
  }, ANSWERS_WITHIN_MS)
}
