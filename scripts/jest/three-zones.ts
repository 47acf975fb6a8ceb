import { TestEnvironment } from 'jest-environment-node'

/** Ahead of UTC, far ahead of it, and behind it: what takes an instant's first ten characters for the day fails in one. */
const ZONES = ['Asia/Karachi', 'Pacific/Auckland', 'America/Los_Angeles']

/** Each test file runs in one of three zones, always the same: its name decides. `TEST_ZONE` puts all into another. */
export default class ThreeZones extends TestEnvironment {
  #before = process.env.TZ
  readonly #zone: string

  constructor(...[config, context]: ConstructorParameters<typeof TestEnvironment>) {
    super(config, context)
    const name = context.testPath.split(/[\\/]/).at(-1) ?? ''
    const sum = [...name].reduce((total, letter) => total + letter.charCodeAt(0), 0)
    this.#zone = process.env.TEST_ZONE || (ZONES[sum % ZONES.length] as string)
  }

  async setup() {
    process.env.TZ = this.#zone
    await super.setup()
  }

  async teardown() {
    await super.teardown()
    if (this.#before === undefined) delete process.env.TZ
    else process.env.TZ = this.#before
  }
}
