import type { BrowserContext, Locator } from 'playwright-core'

/** As long as the app takes a second tap on the same spot, but on another control, for the end of a double tap. */
const DOUBLE_TAP_MS = 400
const SAME_SPOT = 24

declare global {
  var lastTap: { on: EventTarget | null; x: number; y: number; at: number } | undefined
}

const patient = new WeakSet<object>()

/** Whoever sees something new under their finger looks at it before they press it. A script would be quicker than that. */
export async function lookBeforePressing(context: BrowserContext): Promise<void> {
  await context.addInitScript(() => {
    const keep = ({ target, clientX, clientY, timeStamp }: MouseEvent) => {
      globalThis.lastTap = { on: target, x: clientX, y: clientY, at: timeStamp }
    }
    addEventListener('click', keep, true)
  })
  context.once('page', (page) => {
    const locators: Locator = Object.getPrototypeOf(page.locator('html'))
    if (patient.has(locators)) return
    patient.add(locators)
    const { click } = locators
    locators.click = async function (this: Locator, options) {
      await this.evaluate(lookAt, { ms: DOUBLE_TAP_MS, spot: SAME_SPOT }, { timeout: options?.timeout })
      return click.call(this, options)
    }
  })
}

/** Runs in the page. */
async function lookAt(element: Element, { ms, spot }: { ms: number; spot: number }): Promise<void> {
  const { on, x, y, at } = globalThis.lastTap ?? { on: element, x: 0, y: 0, at: 0 }
  const { left, right, top, bottom } = element.getBoundingClientRect()
  const isNear = x > left - spot && x < right + spot && y > top - spot && y < bottom + spot
  if (!isNear || (on instanceof Node && element.contains(on))) return
  await new Promise((done) => setTimeout(done, at + ms - performance.now()))
}
