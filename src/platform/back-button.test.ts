/** @jest-environment jsdom */

/** As Firefox tells it: nothing is `userInitiated`. */
const navigation = Object.assign(new EventTarget(), { currentEntry: { index: 2 } })
const goTo = (index: number) => {
  const facts = { navigationType: 'traverse', destination: { index }, userInitiated: false }
  return navigation.dispatchEvent(Object.assign(new Event('navigate', { cancelable: true }), facts))
}

test("Back closes what lies over the page; the router's own steps and Forward pass", () => {
  Object.assign(globalThis, { navigation })
  let passed: boolean | undefined
  history.go = (steps = 0) => {
    const index = 2 + steps
    passed = index < 0 ? undefined : goTo(index)
  }
  const { onBackButton } = require('./back-button') as typeof import('./back-button')
  const close = jest.fn(() => true)
  const off = onBackButton(close)

  history.go(-1)
  expect(passed).toBe(true)
  expect(goTo(3)).toBe(true)
  // Leads nowhere, and so is no step.
  history.go(-3)
  expect(close).not.toHaveBeenCalled()

  expect(goTo(1)).toBe(false)
  expect(close).toHaveBeenCalledTimes(1)
  off()
  expect(goTo(1)).toBe(true)
})
