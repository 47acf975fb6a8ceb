import { daySources, joined } from '../joins'
import { whenAtRest } from './at-rest'
import { registerSender } from './outbox'

const AGAIN_MS = 30_000

const allSenders = () => joined('senders').flatMap((senders) => Object.entries(senders))

export function registerSenders() {
  for (const [kind, load] of allSenders()) registerSender(kind, async (...write) => (await load())(...write))
}

/**
 * Has the code that sends before anything waits, and what else is wanted all at once. A browser would only ask for it then, and
 * after an update of the app the server has another one: an open tab could never send what was written there.
 */
export function loadAhead(): () => void {
  let stop = whenAtRest(async () => {
    const wanted = [...allSenders().map(([, load]) => load), ...joined('ahead').flat(), daySources]
    const loads = await Promise.allSettled(wanted.map((load) => load()))
    if (loads.every(({ status }) => status === 'fulfilled')) return
    const again = setTimeout(() => {
      stop = loadAhead()
    }, AGAIN_MS)
    stop = () => clearTimeout(again)
  })
  return () => stop()
}
