import type { Page } from 'playwright-core'

/** Follows where a button stands from the first moment on, and tells by how many points it has moved since the last opening. */
export async function followPlace(page: Page, name: string): Promise<() => Promise<number>> {
  await page.addInitScript((wanted) => {
    const places: number[] = []
    Object.assign(globalThis, { places })
    const look = () => {
      const buttons = [...document.querySelectorAll('[role=button]')]
      const button = buttons.find((one) => [one.textContent, one.getAttribute('aria-label')].includes(wanted))
      if (button?.checkVisibility({ opacityProperty: true })) places.push(button.getBoundingClientRect().top)
      requestAnimationFrame(look)
    }
    look()
  }, name)
  return () =>
    page.evaluate(() => {
      const { places } = globalThis as unknown as { places: number[] }
      return Math.round(Math.max(...places) - Math.min(...places))
    })
}
