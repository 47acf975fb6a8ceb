import type { Locator, Page } from 'playwright-core'
import { until } from './notices.ts'

/** Turns the wheel where the pointer is, until this can be seen. */
export const scrollTo = (page: Page, wanted: Locator) =>
  until(
    async () => {
      if (await wanted.isVisible()) return true
      await page.mouse.wheel(0, 700)
      return false
    },
    (isThere) => isThere,
  )
