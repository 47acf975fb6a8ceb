const { default: Sequencer } = require('@jest/test-sequencer')

/** The phone's screens take longest, and on one core. Jest knows that only after it has seen it. */
module.exports = class LongestFirst extends Sequencer {
  async sort(tests) {
    const isLong = ({ path }) => path.endsWith('.phone.tsx')
    const sorted = await super.sort(tests)
    return [...sorted.filter(isLong), ...sorted.filter((test) => !isLong(test))]
  }
}
