import type { BrowserContext, Locator } from 'playwright-core'

/** As long as the app takes a second tap on the same spot for the end of a double tap. */
const DOUBLE_TAP_MS = 400
const SAME_SPOT = 24

declare global {
  var latestTaps: { x: number; y: number; at: number }[] | undefined
  interface Element {
    scrollIntoViewIfNeeded: () => void
  }
}

const patient = new WeakSet<object>()

/** A person sees what a press has done before they press there again. A script would be quicker than that. */
export async function lookBeforePressing(context: BrowserContext): Promise<void> {
  await context.addInitScript(() => {
    const keep = ({ clientX, clientY, timeStamp }: MouseEvent) => {
      const earlier = globalThis.latestTaps?.slice(-9) ?? []
      globalThis.latestTaps = [...earlier, { x: clientX, y: clientY, at: timeStamp }]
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
  if (!globalThis.latestTaps) return
  // As the press itself does: what stands elsewhere may come to the same spot.
  element.scrollIntoViewIfNeeded()
  const { left, right, top, bottom } = element.getBoundingClientRect()
  // The app hears nothing of the phone's own questions, so the last tap that it knows may be an earlier one.
  const last = globalThis.latestTaps.findLast(
    ({ x, y }) => x > left - spot && x < right + spot && y > top - spot && y < bottom + spot,
  )
  if (last) await new Promise((done) => setTimeout(done, last.at + ms - performance.now()))
}
