import { TestEnvironment } from 'jest-environment-node'

/**
 * Ahead of UTC, far ahead of it, and behind it: what takes an instant's first ten characters for the day fails in one. Beside
 * each stands one like it, where the new day has begun when its own ends.
 */
const ZONES = [
  ['Asia/Karachi', 'Asia/Dhaka'],
  ['Pacific/Auckland', 'Pacific/Kiritimati'],
  ['America/Los_Angeles', 'America/New_York'],
] as const

/** A file that begins so late would find another today at its end. */
const LATE = '23:55'

const timeIn = (timeZone: string) =>
  new Date().toLocaleTimeString('en-GB', { timeZone, hour: '2-digit', minute: '2-digit' })

/**
 * Each test file runs in one of three zones, always the same: its name decides. Only just before midnight it takes the one
 * beside it. `TEST_ZONE` puts all into another, at any hour.
 */
export default class ThreeZones extends TestEnvironment {
  #before = process.env.TZ
  readonly #zone: string
  readonly #file: string

  constructor(...[config, context]: ConstructorParameters<typeof TestEnvironment>) {
    super(config, context)
    this.#file = context.testPath
    const name = context.testPath.split(/[\\/]/).at(-1) ?? ''
    const sum = [...name].reduce((total, letter) => total + letter.charCodeAt(0), 0)
    const [zone, next] = ZONES[sum % ZONES.length] as (typeof ZONES)[number]
    this.#zone = process.env.TEST_ZONE || (timeIn(zone) >= LATE ? next : zone)
  }

  async setup() {
    process.env.TZ = this.#zone
    await super.setup()
    // Each file is a browser of its own: a lock that one holds as long as its tab is open keeps no other waiting.
    const locks: LockManager = Reflect.get(Object.getPrototypeOf(navigator), 'locks', navigator)
    const request = (name: string, ...rest: [() => Promise<unknown>]) => locks.request(`${this.#file} ${name}`, ...rest)
    Object.defineProperty(this.global.navigator, 'locks', { value: { request }, configurable: true })
  }

  async teardown() {
    await super.teardown()
    if (this.#before === undefined) delete process.env.TZ
    else process.env.TZ = this.#before
  }
}
