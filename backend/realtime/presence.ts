import { randomUUID } from 'node:crypto'

type Entry = { phx_ref: string; [word: string]: unknown }
type Members = Record<string, { metas: Entry[] }>

const one = (key: string, entry: Entry | undefined): Members => (entry ? { [key]: { metas: [entry] } } : {})

/** Who is in a room: one entry for each channel that said so, grouped by the key that it chose. */
export class Presence<Channel> {
  #entries = new Map<Channel, { key: string; entry: Entry }>()

  get isEmpty() {
    return this.#entries.size === 0
  }

  state() {
    // Without a prototype: people choose their keys, and "constructor" would be there already.
    const members: Members = Object.create(null)
    for (const { key, entry } of this.#entries.values()) {
      members[key] ??= { metas: [] }
      members[key].metas.push(entry)
    }
    return members
  }

  /** Both answer what changed, for those who are there. */
  track(channel: Channel, key: string, payload: object) {
    const before = this.#entries.get(channel)?.entry
    const entry = { ...payload, phx_ref: randomUUID() }
    this.#entries.set(channel, { key, entry })
    return { joins: one(key, entry), leaves: one(key, before) }
  }

  untrack(channel: Channel) {
    const gone = this.#entries.get(channel)
    this.#entries.delete(channel)
    return gone ? { joins: {}, leaves: one(gone.key, gone.entry) } : null
  }
}
