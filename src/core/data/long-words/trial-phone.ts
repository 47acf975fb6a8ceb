import { IDBFactory } from 'fake-indexeddb'
import type { Person } from '../../../../backend/testing'
import type { Trial, Tried } from './two-phones'

type App = {
  backend: typeof import('../backend')
  store: typeof import('../../../platform/store')
  of: ReturnType<Trial['load']>
}
type Line = { delay: number; cut: number; lose: number }
export const GOOD: Line = { delay: 0, cut: 0, lose: 0 }
/** As long as no word is on the screen alone. */
const KEPT_MS = 900

export const sleep = (ms: number) => new Promise<void>((done) => setTimeout(done, ms))
const never = () => new Promise<never>(() => {})
export const wordsIn = (text = ''): string[] => text.match(/[ab]w\d+/g) ?? []

const phones = new Map<string, TrialPhone>()
const realFetch = globalThis.fetch

/** Each phone has a line of its own. */
const overLine: typeof fetch = async (input, init) => {
  const phone = phones.get((new Headers(init?.headers).get('authorization') ?? '').replace('Bearer ', ''))
  const [, table] = /rest\/v1\/(\w+)/.exec(String(input)) ?? []
  if (!phone || !table) return realFetch(input, init)
  const { line, run, chance, slow } = phone
  const luck = chance()
  const asked = `${init?.method ?? 'GET'} ${table}`
  const sent = init?.body ? ` ${wordsIn(String(init.body)).join(' ')}` : ''
  phone.note(`asks ${asked}${sent}`)
  await sleep(chance() * (line.delay + slow))
  if (luck < line.cut) {
    phone.note(`${asked}: never arrived`)
    throw new TypeError('fetch failed')
  }
  const answer = await realFetch(input, init)
  const told = `${asked}: ${answer.status} ${wordsIn(await answer.clone().text()).join(' ')}`
  if (slow) await sleep(chance() * slow)
  if (run !== phone.run) return never()
  if (luck < line.cut + line.lose) {
    phone.note(`${told}, and the answer got lost`)
    throw new TypeError('fetch failed')
  }
  phone.note(told)
  return answer
}

export const layLines = () => {
  globalThis.fetch = overLine
}
export const takeLinesAway = () => {
  globalThis.fetch = realFetch
}

let loading: Promise<unknown> = Promise.resolve()

/** A phone of the trials: its app can end at any moment, and begins again with what it has stored. */
export class TrialPhone {
  app!: App
  line = GOOD
  run = 0
  one: Tried | null = null
  typedAt = 0
  going = new Set<Promise<unknown>>()
  /** What its storage is busy with. */
  private storing = 0
  /** When the newest draft was written that is stored. */
  private keptAt = 0
  private shown = ''
  private readonly disk = new IDBFactory()
  constructor(
    readonly name: string,
    readonly me: Person,
    readonly trial: Trial,
    readonly chance: () => number,
    /** So many milliseconds its storage and each answer may take besides. */
    readonly slow: number,
    private readonly log: (line: string) => void,
  ) {}

  note(what: string) {
    const now = this.one ? `${this.one.isOpen() ? 'to choose: ' : ''}${wordsIn(this.one.text()).join(' ')}` : 'closed'
    this.log(`${this.name} ${what}${now === this.shown ? '' : ` | shows ${now}`}`)
    this.shown = now
  }

  /** The app begins, with what this phone has stored. */
  async start() {
    loading = loading.then(async () => {
      const usual = globalThis.indexedDB
      globalThis.indexedDB = this.disk
      await jest.isolateModulesAsync(async () => {
        const backend = require('../backend')
        const store = require('../../../platform/store')
        this.app = { backend, store, of: this.trial.load(this.me, this.name) }
        await store.store.keys('')
      })
      globalThis.indexedDB = usual
    })
    await loading
    this.watchStore()
    const { auth } = this.app.backend.backend
    if (this.run === 0) await auth.signInWithPassword(this.me)
    phones.set((await auth.getSession()).data.session?.access_token ?? '', this)
  }
  /** Lets the storage take its time, and follows what is kept there. */
  private watchStore() {
    const { store } = this.app.store
    const { run, slow, chance } = this
    const watched =
      (name: string, step: (...args: unknown[]) => Promise<unknown>) =>
      async (...args: unknown[]) => {
        this.storing += 1
        if (slow) await sleep(chance() * slow)
        if (run !== this.run) return never()
        try {
          const done = await step(...args)
          if (/set|remove/.test(name)) this.noteKept(name, String(args[0]), String(args[1]))
          if (slow) await sleep(chance() * slow)
          return run === this.run ? done : never()
        } finally {
          if (run === this.run) this.storing -= 1
        }
      }
    for (const name of ['get', 'set', 'setMany', 'remove', 'keys'] as const) {
      Object.assign(store, { [name]: watched(name, store[name] as (...args: unknown[]) => Promise<unknown>) })
    }
  }
  private noteKept(how: string, key: string, text: string) {
    if (!key.includes('draft')) return
    const [, at = ''] = /"at":"([^"]+)"/.exec(text) ?? []
    this.keptAt = Math.max(this.keptAt, Date.parse(at) || 0)
    this.note(`${how} ${key.split(':')[1]} ${wordsIn(text).join(' ')}`)
  }
  /** The app ends at this moment, whatever it is about to do. */
  async end() {
    await sleep(Math.max(0, this.typedAt + KEPT_MS - Date.now()))
    // A slow phone is at it still.
    while (this.storing > 0 && this.keptAt < this.typedAt) await sleep(1)
    this.run += 1
    this.storing = 0
    this.one = null
    this.going.clear()
    // biome-ignore lint/suspicious/noExplicitAny: the client keeps its door to the network for itself
    const client = this.app.backend.backend as any
    client.rest.fetch = never
    Object.assign(this.app.store.store, { get: never, set: never, setMany: never, remove: never, keys: never })
    await client.auth.stopAutoRefresh()
    await this.start()
  }
  /** Shows the words, and waits until one can write there. */
  async enter() {
    this.one ??= this.app.of.show()
    const { one } = this
    for (let tries = 0; tries < 100 && !one.isReady(); tries += 1) await sleep(10)
    for (let tries = 0; tries < 5 && !one.isReady(); tries += 1) {
      this.line = GOOD
      await one.load()
    }
    return one
  }
  async leave() {
    const { one } = this
    this.one = null
    await one?.close()
  }
}
