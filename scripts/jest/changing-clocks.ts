import { TestEnvironment } from 'jest-environment-node'

/**
 * For tests of days and reminders: they run in Cairo, where the clocks change at midnight. One day of the year has no 00:00
 * there, and another has its last hour twice. Elsewhere, and in UTC above all, such a test may find nothing.
 */
export default class ChangingClocks extends TestEnvironment {
  #before = process.env.TZ

  async setup() {
    process.env.TZ = 'Africa/Cairo'
    await super.setup()
  }

  async teardown() {
    await super.teardown()
    if (this.#before === undefined) delete process.env.TZ
    else process.env.TZ = this.#before
  }
}
