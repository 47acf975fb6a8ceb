import { IDBFactory } from 'fake-indexeddb'
import { newPerson, type Person } from '../../../../backend/testing'

/** What the trials do with one editor of long words. */
export type Tried = {
  /** One can write there. */
  isReady: () => boolean
  load: () => Promise<unknown>
  text: () => string
  type: (text: string) => void
  /** Both versions are there, and the person has to choose. */
  isOpen: () => boolean
  takeMine: () => unknown
  save: () => Promise<boolean>
  /** Anything else that one may do there. */
  more?: readonly (() => unknown)[]
  close: () => Promise<unknown>
}

export type Trial = {
  /** What is there before. */
  begin?: (me: Person) => Promise<unknown>
  /** Loads the app's modules, and gives what shows the words, sends what waits, and tells what isn't saved. Each phone has its own. */
  load: (
    me: Person,
    phone: string,
  ) => { show: () => Tried; send?: () => Promise<unknown>; kept: () => Promise<string[]> }
  /** What the server has. */
  stored: (me: Person) => Promise<string | undefined>
  /** Anything else that must hold in the end. */
  check?: (me: Person) => Promise<string[]>
}

type App = {
  backend: typeof import('../backend')
  store: typeof import('../../../platform/store')
  of: ReturnType<Trial['load']>
}
type Line = { delay: number; cut: number; lose: number }
const GOOD: Line = { delay: 0, cut: 0, lose: 0 }
/** As long as no word is on the screen alone. */
const KEPT_MS = 900
const STEPS = 16

const sleep = (ms: number) => new Promise<void>((done) => setTimeout(done, ms))
const never = () => new Promise<never>(() => {})
const wordsIn = (text = ''): string[] => text.match(/[ab]w\d+/g) ?? []

/** The same numbers for the same seed. */
export function chances(seed: number): () => number {
  let now = (seed * 2654435761) >>> 0
  return () => {
    now = (now + 0x6d2b79f5) >>> 0
    let mixed = Math.imul(now ^ (now >>> 15), 1 | now)
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 4294967296
  }
}

const phones = new Map<string, Phone>()
const realFetch = globalThis.fetch

/** Each phone has a line of its own. */
const overLine: typeof fetch = async (input, init) => {
  const phone = phones.get((new Headers(init?.headers).get('authorization') ?? '').replace('Bearer ', ''))
  if (!phone || !/rest\/v1/.test(String(input))) return realFetch(input, init)
  const { line, run, chance } = phone
  const luck = chance()
  if (line.delay) await sleep(chance() * line.delay)
  if (luck < line.cut) throw new TypeError('fetch failed')
  const answer = await realFetch(input, init)
  if (run !== phone.run) return never()
  if (luck < line.cut + line.lose) throw new TypeError('fetch failed')
  return answer
}

let loading: Promise<unknown> = Promise.resolve()

class Phone {
  app!: App
  line = GOOD
  run = 0
  one: Tried | null = null
  typedAt = 0
  going = new Set<Promise<unknown>>()
  private readonly disk = new IDBFactory()
  constructor(
    readonly name: string,
    readonly me: Person,
    readonly trial: Trial,
    readonly chance: () => number,
  ) {}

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
    const { auth } = this.app.backend.backend
    if (this.run === 0) await auth.signInWithPassword(this.me)
    phones.set((await auth.getSession()).data.session?.access_token ?? '', this)
  }
  /** The app ends at this moment, whatever it is about to do. */
  async end() {
    this.run += 1
    this.one = null
    this.going.clear()
    // biome-ignore lint/suspicious/noExplicitAny: the client keeps its door to the network for itself
    const client = this.app.backend.backend as any
    client.rest.fetch = never
    Object.assign(this.app.store.store, { get: never, set: never, setMany: never, remove: never, keys: never })
    await client.auth.stopAutoRefresh()
    await this.start()
  }
  async enter() {
    const one = this.app.of.show()
    this.one = one
    for (let tries = 0; tries < 100 && !one.isReady(); tries += 1) await sleep(10)
    return one
  }
  async leave() {
    const { one } = this
    this.one = null
    await one?.close()
  }
}

/**
 * Somebody writes on two phones at once, over bad lines, and the app ends now and then. Answers what is wrong in the end: no
 * word may be lost or stand there twice, but those of a version that the person chose against.
 */
export async function playTwoPhones(seed: number, trial: Trial): Promise<string[]> {
  globalThis.fetch = overLine
  const chance = chances(seed)
  const me = await newPerson()
  await trial.begin?.(me)
  const both = ['a', 'b'].map((name) => new Phone(name, me, trial, chances(chance() * 1e9)))
  const steps: string[] = []
  const written = new Set<string>()
  let count = 0

  const choose = async (phone: Phone, one: Tried) => {
    if (!one.isOpen()) return
    const theirs = wordsIn(await trial.stored(me))
    await one.takeMine()
    const mine = wordsIn(one.text())
    for (const word of theirs) if (!mine.includes(word)) written.delete(word)
    steps.push(`${phone.name} takes its own`)
  }
  const act = async (phone: Phone) => {
    const one = phone.one ?? (await phone.enter())
    if (!one.isReady()) {
      phone.line = GOOD
      await one.load()
    }
    // The other version may come onto the screen at any moment, and nobody can write there before they have chosen.
    do {
      await choose(phone, one)
      // The phone knows a draft by its millisecond, and nobody types sooner after a press.
      await sleep(5)
    } while (one.isOpen())
    const luck = chance()
    if (luck < 0.4) {
      count += 1
      const word = `${phone.name}w${count}`
      one.type(`${one.text()} ${word}`)
      phone.typedAt = Date.now()
      written.add(word)
      steps.push(word)
    } else if (luck < 0.64) {
      const saving = one.save().finally(() => phone.going.delete(saving))
      phone.going.add(saving)
      await (chance() < 0.5 ? saving : sleep(chance() * 150))
      steps.push(`${phone.name} saves`)
    } else if (luck < 0.72) {
      await phone.leave()
      steps.push(`${phone.name} closes`)
    } else if (luck < 0.8) {
      await sleep(Math.max(0, phone.typedAt + KEPT_MS - Date.now()))
      await phone.end()
      steps.push(`${phone.name} ENDS`)
    } else if (luck < 0.9 && one.more) {
      const which = Math.floor(chance() * one.more.length)
      await one.more[which]?.()
      phone.typedAt = Date.now()
      steps.push(`${phone.name} does ${which}`)
    } else {
      const isBad = chance() < 0.7
      phone.line = isBad ? { delay: chance() * 250, cut: chance() * 0.5, lose: chance() * 0.6 } : GOOD
      steps.push(`${phone.name} line ${isBad ? 'bad' : 'good'}`)
    }
  }
  /** Whoever comes back to it with a good line ends with nothing unsaved. */
  const settle = async (phone: Phone) => {
    for (let tries = 0; tries < 6; tries += 1) {
      const one = await phone.enter()
      await choose(phone, one)
      const isSaved = await one.save()
      await phone.leave()
      await phone.app.of.send?.()
      if (isSaved && (await phone.app.of.kept()).length === 0) return []
    }
    return [`${phone.name} never saved: ${await phone.app.of.kept()}`]
  }

  const faults: string[] = []
  try {
    for (const phone of both) await phone.start()
    for (let step = 0; step < STEPS; step += 1) await act(both[Math.floor(chance() * 2)] as Phone)
    for (const phone of both) phone.line = GOOD
    for (const phone of both) {
      await Promise.all(phone.going)
      await phone.leave()
      await phone.app.of.send?.()
    }
    for (const phone of both) faults.push(...(await settle(phone)))
    const there = wordsIn(await trial.stored(me))
    const lost = [...written].filter((word) => !there.includes(word))
    const twice = there.filter((word, at) => there.indexOf(word) !== at)
    if (lost.length > 0) faults.push(`lost: ${lost}`)
    if (twice.length > 0) faults.push(`twice: ${twice}`)
    faults.push(...((await trial.check?.(me)) ?? []))
  } finally {
    for (const phone of both) await phone.app?.backend.backend.auth.stopAutoRefresh()
  }
  return faults.length > 0 ? [`seed ${seed}`, ...faults, steps.join(', ')] : []
}

/** A few that are always the same. To look for more: `TRIALS=200 SEED=7 npm run unit -- trials`. */
export const seeds = (): number[] => {
  const { TRIALS = 6, SEED = 1 } = process.env
  return Array.from({ length: Number(TRIALS) }, (_, n) => Number(SEED) * 1000 + n)
}

/** Plays them all, some side by side. */
export async function playAll(trial: Trial): Promise<string[][]> {
  const faults: string[][] = []
  const waiting = seeds()
  const play = async () => {
    for (let seed = waiting.shift(); seed !== undefined; seed = waiting.shift()) {
      const found = await playTwoPhones(seed, trial)
      if (found.length > 0) faults.push(found)
    }
  }
  await Promise.all([play(), play(), play()])
  globalThis.fetch = realFetch
  return faults
}
