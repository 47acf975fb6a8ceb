import type { Locator } from 'playwright-core'

type Spot = { x: number; y: number }

/** A finger on this, not a mouse: when it leaves, the browser makes up a click for whatever lies there by then. */
async function touching(what: Locator) {
  // Until nothing lies over it, such as the cover under which the app opens.
  await what.hover({ trial: true })
  const box = await what.boundingBox()
  if (!box) throw new Error(`Nothing to touch: ${what}`)
  const devtools = await what.page().context().newCDPSession(what.page())
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', touchPoints: Spot[]) =>
    devtools.send('Input.dispatchTouchEvent', { type, touchPoints })
  const spot = { x: box.x + box.width / 2, y: box.y + box.height / 2 }
  return {
    down: () => touch('touchStart', [spot]),
    by: (x: number, y: number) => touch('touchMove', [{ x: spot.x + x, y: spot.y + y }]),
    up: () => touch('touchEnd', []),
  }
}

/** Holds something down until what comes of it can be seen, as a person does. */
export async function hold(what: Locator, opens: string | RegExp) {
  const { down, up } = await touching(what)
  await down()
  await what.page().getByText(opens).filter({ visible: true }).first().waitFor()
  await up()
}

/** The taps follow each other at once, however slow the machine is. */
export async function tap(what: Locator, times = 1) {
  const { down, up } = await touching(what)
  await Promise.all(Array.from({ length: times }, () => [down(), up()]).flat())
}

export async function swipe(what: Locator, { x = 0, y = 0 }: Partial<Spot>) {
  const { down, by, up } = await touching(what)
  await down()
  for (const part of [0.2, 0.4, 0.6, 0.8, 1]) {
    await by(x * part, y * part)
    await what.page().waitForTimeout(16)
  }
  // It rests before it leaves. The browser would let the page glide on, and take the next tap for one that stops that.
  await what.page().waitForTimeout(100)
  await by(x, y)
  await up()
}
