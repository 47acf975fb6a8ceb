import { uuidv4 } from '../ids'
import { isSameSignIn, keptSession } from '../session/kept-session'
import type { Answer } from './answer'
import { dropWrite, flushOutbox, type OutboxSender, queueWrite } from './outbox'

/** They were pressed since the app was started, and say by themselves what became of them. */
const pressed = new Set<string>()

const whoIsIn = () => keptSession().catch(() => null)

/**
 * For a press on "Only you", or one that takes back what others read. Where the app is closed before there is an answer, the
 * outbox sends it at the next start: `sendOnlyYou` makes its sender. `about` tells what nobody else is to read.
 */
export async function keptUntilAnswered<T>(
  uid: string,
  kind: string,
  about: string,
  press: () => Promise<T>,
): Promise<T> {
  const key = uuidv4()
  pressed.add(key)
  const presser = whoIsIn()
  const kept = queueWrite(uid, kind, key, about, { tells: 'never' })
  try {
    return await press()
  } finally {
    await kept
    // Whoever has left meanwhile hears of no failure: it is sent once they are back.
    const isStillIn = isSameSignIn(await presser, await whoIsIn())
    if (isStillIn) await dropWrite(uid, kind, key)
    pressed.delete(key)
    if (!isStillIn) void flushOutbox(uid)
  }
}

export const sendOnlyYou =
  (close: (uid: string, about: string) => Promise<Answer<unknown>>): OutboxSender =>
  async (uid, { key, data }) => {
    if (pressed.has(key)) return { status: 'retry' }
    const closed = await close(uid, data)
    if (closed.state !== 'failed' || closed.why === 'gone') return { status: 'sent' }
    return { status: closed.why === 'offline' ? 'offline' : 'retry' }
  }
