import type { Claims } from '../db.ts'
import { type Change, describe, isWished, type Wish } from './changes.ts'
import { type Broadcast, writeBroadcast, writeText } from './messages.ts'
import { Presence } from './presence.ts'

/** What one connection has joined: a room, or a topic of its own in which it only hears of changed rows. */
export type Channel = {
  topic: string
  joinRef: string | null
  claims: Claims
  isRoom: boolean
  wishes: Wish[]
  hearsItself: boolean
  seesPresence: boolean
  presenceKey: string
  send: (data: string | Buffer) => void
  /** Tells the client that it is closed to them. */
  end: () => void
}

/** In ten seconds, of one person in all rooms and on all phones: somebody who types says so every other second. */
const MOST_SAID = 50
const SAID_WITHIN_MS = 10_000

/** Everybody who is connected, by topic. Only in rooms do they see and hear each other. */
export class Rooms {
  #rooms = new Map<string, { channels: Set<Channel>; presence: Presence<Channel> }>()
  #said = new Map<string, number>()
  #saidSince = 0

  enter(channel: Channel) {
    const room = this.#rooms.get(channel.topic) ?? { channels: new Set(), presence: new Presence() }
    this.#rooms.set(channel.topic, room)
    room.channels.add(channel)
    if (channel.seesPresence) push(channel, 'presence_state', room.presence.state())
  }

  leave(channel: Channel) {
    this.track(channel, null)
    const room = this.#rooms.get(channel.topic)
    room?.channels.delete(channel)
    if (room?.channels.size === 0) this.#rooms.delete(channel.topic)
  }

  /** Says that somebody is there, or with null that they no longer are. */
  track(channel: Channel, payload: object | null) {
    const room = this.#rooms.get(channel.topic)
    const diff = payload ? room?.presence.track(channel, channel.presenceKey, payload) : room?.presence.untrack(channel)
    if (!room || !diff) return
    for (const other of room.channels) if (other.seesPresence) push(other, 'presence_diff', diff)
  }

  broadcast(from: Channel, message: Broadcast) {
    const data = writeBroadcast(message)
    for (const channel of this.#rooms.get(from.topic)?.channels ?? []) {
      if (channel !== from || channel.hearsItself) channel.send(data)
    }
  }

  /** Counts one more of what somebody says to others, and answers whether they may. */
  hasRoomFor(userId: string): boolean {
    if (Date.now() - this.#saidSince > SAID_WITHIN_MS) {
      this.#said.clear()
      this.#saidSince = Date.now()
    }
    const times = (this.#said.get(userId) ?? 0) + 1
    this.#said.set(userId, times)
    return times <= MOST_SAID
  }

  all(): Channel[] {
    return [...this.#rooms.values()].flatMap(({ channels }) => [...channels])
  }

  anyoneListens() {
    return this.#listeners().next().done === false
  }

  /** Tells a changed row to those who asked for it and may read it. */
  tell(change: Change) {
    const data = describe(change)
    for (const channel of this.#listeners()) {
      if (!channel.claims.sub || !change.readers.includes(channel.claims.sub) || hasEnded(channel.claims)) continue
      const ids = channel.wishes.filter((wish) => isWished(wish, change)).map(({ id }) => id)
      if (ids.length > 0) push(channel, 'postgres_changes', { ids, data })
    }
  }

  *#listeners() {
    for (const { channels } of this.#rooms.values()) {
      for (const channel of channels) if (channel.wishes.length > 0) yield channel
    }
  }
}

export const hasEnded = (claims: Claims) => Number(claims.exp ?? Number.POSITIVE_INFINITY) < Date.now() / 1000

export const push = ({ topic, joinRef, send }: Channel, event: string, payload: object) =>
  send(writeText({ joinRef, ref: null, topic, event, payload: { ...payload } }))
