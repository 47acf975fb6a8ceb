import { randomUUID } from 'node:crypto'
import type { Claims, Db } from '../db.ts'
import { PUBLISHABLE_KEY, readToken } from '../tokens.ts'
import { readFilter, type Wish } from './changes.ts'
import { type Message, readBroadcast, readText, writeText } from './messages.ts'
import { type Channel, hasEnded, push, type Rooms } from './rooms.ts'

type JoinConfig = {
  broadcast?: { self?: boolean }
  presence?: { key?: string; enabled?: boolean }
  postgres_changes?: Omit<Wish, 'id'>[]
}

const MOST_CHANNELS = 100
const TOO_MUCH = { reason: 'Too much at once' }
/** Signs. What a channel listens for is held against every changed row. */
const LONGEST_WISHES = 10_000
/** Signs. What somebody says or tells of themselves in a room goes to everybody there. */
const LONGEST_WORDS = 2_000

/** One client's socket, with the channels that it has joined. */
export class Connection {
  #db: Db
  #rooms: Rooms
  #send: Channel['send']
  #channels = new Map<string, Channel>()
  #isOpen = true
  // One message after the other: a channel that is left while its join is being checked must end up left.
  #turn: Promise<void> = Promise.resolve()

  constructor(db: Db, rooms: Rooms, send: Channel['send']) {
    this.#db = db
    this.#rooms = rooms
    this.#send = (data) => {
      if (this.#isOpen) send(data)
    }
  }

  /** Ends once the message is worked off. */
  receive(data: Buffer, isBinary: boolean): Promise<void> {
    this.#turn = this.#turn
      .then(() => (isBinary ? this.#broadcast(data) : this.#take(readText(data.toString()))))
      .catch((error) => console.error(error))
    return this.#turn
  }

  close() {
    this.#isOpen = false
    this.#turn = this.#turn.then(() => {
      for (const channel of this.#channels.values()) this.#rooms.leave(channel)
    })
  }

  #reply({ joinRef, ref, topic }: Pick<Message, 'joinRef' | 'ref' | 'topic'>, status: 'ok' | 'error', response = {}) {
    this.#send(writeText({ joinRef, ref, topic, event: 'phx_reply', payload: { status, response } }))
  }

  async #take(message: Message | null) {
    if (!message || !this.#isOpen) return
    const channel = this.#channels.get(message.topic)
    const { event, payload } = message
    if (event === 'phx_join') return this.#join(message)
    if (event === 'heartbeat') return this.#reply(message, 'ok')
    if (event === 'access_token') return channel && this.#renew(channel, payload.access_token)
    if (event === 'phx_leave') this.#leave(channel)
    else if (event === 'presence' && channel?.isRoom) {
      const told = payload.event === 'track' ? ((payload.payload as object) ?? {}) : null
      if (!this.#maySay(channel, JSON.stringify(told).length)) return this.#reply(message, 'error', TOO_MUCH)
      this.#rooms.track(channel, told)
    } else return this.#reply(message, 'error', { reason: 'unmatched topic or event' })
    this.#reply(message, 'ok')
  }

  async #join(message: Message) {
    const { topic, joinRef, payload } = message
    const config = (payload.config ?? {}) as JoinConfig
    const claims = claimsOf(payload.access_token)
    if (!claims) return this.#reply(message, 'error', { reason: 'The access token has ended or is not valid' })
    const wishes = (config.postgres_changes ?? []).map((wish, at) => ({ ...wish, id: at + 1 }))
    if (JSON.stringify(wishes).length > LONGEST_WISHES)
      return this.#reply(message, 'error', { reason: 'Too many changes' })
    const unclear = wishes.find(({ filter }) => filter && !readFilter(filter))
    if (unclear) return this.#reply(message, 'error', { reason: `Unknown filter: ${unclear.filter}` })
    // Nothing is open to whoever is signed out, so the database needn't say so.
    const isRoom = claims.sub ? await this.#mayEnter(topic, claims) : false
    if (isRoom === false || (isRoom === null && wishes.length === 0)) {
      return this.#reply(message, 'error', { reason: `You do not have permission to join ${topic}` })
    }
    this.#leave(this.#channels.get(topic))
    if (this.#channels.size >= MOST_CHANNELS) return this.#reply(message, 'error', { reason: 'Too many channels' })
    const channel: Channel = {
      topic,
      joinRef,
      claims,
      isRoom: isRoom === true,
      wishes,
      hearsItself: config.broadcast?.self === true,
      seesPresence: isRoom === true && config.presence?.enabled === true,
      presenceKey: String(config.presence?.key || randomUUID()).slice(0, 100),
      send: this.#send,
      end: () => this.#end(channel),
    }
    this.#channels.set(topic, channel)
    this.#reply(message, 'ok', { postgres_changes: wishes })
    this.#rooms.enter(channel)
    if (wishes.length > 0) {
      const ready = { extension: 'postgres_changes', status: 'ok', message: 'Subscribed to PostgreSQL' }
      push(channel, 'system', { ...ready, channel: topic.replace(/^realtime:/, '') })
    }
  }

  /** Null when the topic is no room. Nothing is open to somebody whose session was ended. */
  async #mayEnter(topic: string, { sub, session_id }: Claims): Promise<boolean | null> {
    const asked = this.#db.admin((tx) =>
      tx.query<{ ok: boolean | null }>(
        `select case when exists (select from auth.sessions where id = $3 and user_id = $2)
           then private.may_enter($1, $2) else false end as ok`,
        [topic.replace(/^realtime:/, ''), sub, session_id],
      ),
    )
    // A guard may fail at a topic that holds no id where it looks for one.
    const [row] = await asked.catch((error) => {
      console.error(error)
      return [{ ok: false }]
    })
    return row?.ok ?? null
  }

  #leave(channel: Channel | undefined) {
    if (!channel) return
    this.#channels.delete(channel.topic)
    this.#rooms.leave(channel)
  }

  /** The client answers an error by joining again, with the token that it has by then. */
  #end(channel: Channel) {
    this.#leave(channel)
    push(channel, 'phx_error', { reason: 'This channel is no longer open to you' })
  }

  #maySay = ({ claims }: Channel, length: number) =>
    length <= LONGEST_WORDS && this.#rooms.hasRoomFor(String(claims.sub))

  #renew(channel: Channel, token: unknown) {
    const claims = claimsOf(token)
    if (claims && claims.sub === channel.claims.sub) channel.claims = claims
    else this.#end(channel)
  }

  #broadcast(data: Buffer) {
    const message = readBroadcast(data)
    if (!message) return
    const channel = this.#channels.get(message.topic)
    if (!channel?.isRoom || hasEnded(channel.claims))
      return this.#reply(message, 'error', { reason: 'This is no room' })
    if (!this.#maySay(channel, message.content.length)) return this.#reply(message, 'error', TOO_MUCH)
    this.#rooms.broadcast(channel, message)
    this.#reply(message, 'ok')
  }
}

/** Somebody signed out sends the app's own key as their token. */
function claimsOf(token: unknown): Claims | null {
  if (!token || token === PUBLISHABLE_KEY) return { role: 'anon' }
  return readToken(String(token))
}
