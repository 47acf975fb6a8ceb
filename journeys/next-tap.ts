import { settled } from '../scripts/tools/phone.ts'
import type { Stage } from './stage.ts'

/** Ticks the first ones of these where they stand now, as whoever goes down a list and looks at nothing else. */
export async function tickDown({ page }: Stage, name: RegExp, times: number) {
  const all = page.getByRole('checkbox', { name })
  await all.nth(times - 1).waitFor()
  await settled(page)
  const spots = await Promise.all(Array.from({ length: times }, (_, at) => all.nth(at).boundingBox()))
  await pressAt(page, spots)
}

/** Presses one of them, and then whatever has come to its place. */
export async function pressTwice({ page }: Stage, name: string | RegExp, within = page.locator('body')) {
  const one = within.getByRole('button', { name }).first()
  await one.waitFor()
  await settled(page)
  const spot = await one.boundingBox()
  await pressAt(page, [spot, spot])
}

async function pressAt(
  page: Stage['page'],
  spots: Awaited<ReturnType<ReturnType<typeof page.locator>['boundingBox']>>[],
) {
  for (const spot of spots) {
    if (!spot) throw new Error("What is to be pressed can't be seen")
    await page.mouse.click(spot.x + spot.width / 2, spot.y + spot.height / 2)
    await page.waitForTimeout(900)
  }
  await settled(page)
}
