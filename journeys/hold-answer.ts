import { settled } from '../scripts/tools/phone.ts'
import type { Stage } from './stage.ts'

/** Lets nothing go there any more, as on a dead line, until what it gives is called. */
export async function holdRequests({ page }: Stage, path: RegExp) {
  let release = () => {}
  const held = new Promise<void>((done) => {
    release = done
  })
  await page.route(path, (route) => held.then(() => route.fallback()))
  return () => release()
}

/** Holds back the next answer there, and gives what lets it come. */
export async function holdAnswer({ page }: Stage, path: RegExp) {
  let release = () => {}
  const held = new Promise<void>((done) => {
    release = done
  })
  const answered = page.waitForResponse(path)
  // A journey that fails before it asks for the answer fails alone.
  answered.catch(() => {})
  await page.route(
    path,
    async (route) => {
      const response = await route.fetch()
      await held
      await route.fulfill({ response })
    },
    { times: 1 },
  )
  return async () => {
    release()
    await answered
    // Whatever it might set off is over then.
    await settled(page)
  }
}
