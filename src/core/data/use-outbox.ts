import { useEffect, useMemo, useState } from 'react'
import { withJustSent } from './just-sent'
import { flushOutbox, isSending, knownOutbox, type OutboxItem, onOutboxChange, outboxOf } from './outbox'
import { loadAhead } from './outbox-senders'
import { onLineBack } from './use-line'

const FIRST_PASS_MS = 1500
const LOOK_EVERY_MS = 30_000

type Outbox = { items: OutboxItem[]; sending: boolean }

const empty: Outbox = { items: [], sending: false }

/** What of a person's writing waits on this phone, and whether it is being sent. */
export function useOutbox(uid: string): Outbox {
  const [state, setState] = useState(() => ({ uid, outbox: { items: knownOutbox(uid), sending: isSending(uid) } }))

  useEffect(() => {
    if (!uid) return
    let live = true
    const show = async () => {
      const items = await outboxOf(uid)
      if (live) setState({ uid, outbox: { items, sending: isSending(uid) } })
    }
    show()
    const stop = onOutboxChange(show)
    return () => {
      live = false
      stop()
    }
  }, [uid])

  return state.uid === uid ? state.outbox : empty
}

/** With what has gone out since a screen's own was `read`: nothing leaves the screen only to come back a moment later. */
export const useWithSent = (uid: string, items: OutboxItem[], read = 0): OutboxItem[] =>
  useMemo(() => withJustSent(uid, items, read), [uid, items, read])

/** Sends the signed-in person's waiting writes: soon after the start, when the line or the app comes back, and every half minute. */
export function useOutboxRunner(uid: string) {
  useEffect(() => {
    if (!uid) return
    const first = setTimeout(() => flushOutbox(uid), FIRST_PASS_MS)
    const regular = setInterval(async () => {
      if ((await outboxOf(uid)).some((item) => !item.held)) flushOutbox(uid)
    }, LOOK_EVERY_MS)
    const stop = onLineBack(() => flushOutbox(uid))
    const stopLoading = loadAhead()
    return () => {
      clearTimeout(first)
      clearInterval(regular)
      stop()
      stopLoading()
    }
  }, [uid])
}
