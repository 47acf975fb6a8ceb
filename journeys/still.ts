import type { Page } from 'playwright-core'

type Seen = { control: Element; name: string; x: number; y: number; isFree: boolean }

/**
 * Remembers where the controls of the open sheet stand, or of the page, and follows them. What it gives tells which have moved
 * since, for however short a time, have gone, or have come to lie under another one.
 */
export async function followControls(page: Page): Promise<() => Promise<string[]>> {
  const moved = await page.evaluateHandle(() => {
    const CONTROLS = '[role=button], [role=checkbox], [role=radio], input, textarea'
    const room = [...document.querySelectorAll('[aria-modal]')].at(-1) ?? document.body
    const placeOf = (control: Element) => {
      const { x, y, width, height } = control.getBoundingClientRect()
      // A pressed one gets smaller round its middle.
      return { x: x + width / 2, y: y + height / 2 }
    }
    const isFree = (control: Element) => {
      const { x, y } = placeOf(control)
      const there = document.elementFromPoint(x, y)
      return !!there && (control.contains(there) || there.contains(control))
    }
    const seen: Seen[] = [...room.querySelectorAll(CONTROLS)]
      .filter((control) => !control.closest('[inert], [aria-hidden=true]') && control.getBoundingClientRect().width > 0)
      .map((control) => ({
        control,
        name: control.getAttribute('aria-label') ?? control.getAttribute('placeholder') ?? control.textContent ?? '',
        ...placeOf(control),
        isFree: isFree(control),
      }))
    const moved = new Map<string, string>()
    const look = () => {
      for (const { control, name, x, y, ...before } of seen) {
        const now = placeOf(control)
        const [right, down] = [Math.round(now.x - x), Math.round(now.y - y)]
        if (!control.isConnected) moved.set(name, 'has gone')
        else if (right || down) moved.set(name, `has moved by ${right}, ${down}`)
        else if (before.isFree && !isFree(control)) moved.set(name, 'lies under something else')
      }
      requestAnimationFrame(look)
    }
    look()
    return moved
  })
  return () => moved.evaluate((all) => [...all].map((one) => one.join(' ')))
}
