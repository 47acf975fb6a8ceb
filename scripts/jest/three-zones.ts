import { TestEnvironment } from 'jest-environment-node'

/** Ahead of UTC, far ahead of it, and behind it: what takes an instant's first ten characters for the day fails in one. */
const ZONES = ['Asia/Karachi', 'Pacific/Auckland', 'America/Los_Angeles']

/** Each test file runs in one of three zones, always the same: its name decides. `TEST_ZONE` puts all into another. */
export default class ThreeZones extends TestEnvironment {
  #before = process.env.TZ
  readonly #zone: string
  readonly #file: string

  constructor(...[config, context]: ConstructorParameters<typeof TestEnvironment>) {
    super(config, context)
    this.#file = context.testPath
    const name = context.testPath.split(/[\\/]/).at(-1) ?? ''
    const sum = [...name].reduce((total, letter) => total + letter.charCodeAt(0), 0)
    this.#zone = process.env.TEST_ZONE || (ZONES[sum % ZONES.length] as string)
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
