const { TestEnvironment } = require('jest-expo/src/preset/nativeEnvironment.js')

/** A phone with the network of this machine. Whatever the app still waits for ends with it, as when a phone closes it. */
module.exports = class Phone extends TestEnvironment {
  #waiting = new Set()

  async setup() {
    await super.setup()
    this.global.machineFetch = fetch
    for (const name of ['setTimeout', 'setInterval']) {
      const start = this.global[name]
      this.global[name] = (...given) => {
        const timer = start(...given)
        this.#waiting.add(timer)
        return timer
      }
    }
  }

  async teardown() {
    for (const timer of this.#waiting) clearTimeout(timer)
    await super.teardown()
  }
}
