/** @jest-environment jsdom */

import { openChime } from './sound'

/** As in Safari: it begins only during a press, and what asked before then hears of it, too. */
class Sound {
  currentTime = 0
  begun = Promise.withResolvers<void>()
  resume() {
    if (globalThis.event?.type === 'click') this.begun.resolve()
    return this.begun.promise
  }
  close = async () => {}
}

const tones = jest.fn()
const part = { connect: () => part, start: tones, stop: () => {}, gain: { setTargetAtTime: () => {} } }
const given = { AudioContext: Sound, GainNode: jest.fn(() => part), OscillatorNode: jest.fn(() => part) }

test('the press that starts a timer lets its chime sound, and one whose moment has passed stays silent', async () => {
  Object.assign(globalThis, given)
  const now = jest.spyOn(Date, 'now')
  const chime = openChime()
  now.mockReturnValue(60_000)
  chime.ring()
  now.mockReturnValue(120_000)
  document.body.click()
  await null
  await null
  expect(tones).not.toHaveBeenCalled()
  chime.ring()
  await null
  await null
  expect(tones).toHaveBeenCalledTimes(2)
})
