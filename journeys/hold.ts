import type { Locator } from 'playwright-core'

/** Holds something down until what comes of it can be seen, as a person does. */
export async function hold(what: Locator, opens: string | RegExp) {
  const page = what.page()
  await what.hover()
  await page.mouse.down()
  await page.getByText(opens).filter({ visible: true }).first().waitFor()
  await page.mouse.up()
}
