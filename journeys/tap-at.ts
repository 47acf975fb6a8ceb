import type { Locator } from 'playwright-core'

/** A finger on one spot. Its moments are set, in milliseconds: a slow machine would make two taps of a double tap. */
export const tapAt = (what: Locator, at: number) =>
  what.first().evaluate((control, at) => {
    const click = new MouseEvent('click', { bubbles: true, cancelable: true, detail: 1, clientX: 99, clientY: 99 })
    control.dispatchEvent(Object.defineProperty(click, 'timeStamp', { value: at }))
  }, at)
