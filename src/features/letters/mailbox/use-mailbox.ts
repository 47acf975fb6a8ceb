import { useEffect, useEffectEvent, useState } from 'react'
import { useLoad } from '@/core/data/use-load'
import { useNow } from '@/core/day/use-today'
import { loadLettersToSelf } from '../future/future-store'
import { onDrafts } from '../letter-drafts'
import { loadDrafts, loadMailbox, type Mailbox } from '../letters-store'
import { isMine, lookIn } from './mailbox-rules'

const NO_POST: Mailbox = { letters: [], coming: [] }

/** What can't be read is a load that failed: what was shown before stays. */
async function draftsOf(uid: string) {
  const drafts = await loadDrafts(uid)
  if (!drafts) throw new Error('The drafts were not read')
  return drafts
}

/** A person's letters, those to their future self and their drafts. It looks again by itself when a letter lands. */
export function useMailbox(uid: string) {
  const minute = useNow()
  /** When it last looked for what has landed: nothing stays on its way until the next whole minute. */
  const [lookedAt, setLookedAt] = useState(0)
  const now = Math.max(minute, lookedAt)
  const load = useLoad(uid ? `letters:${uid}` : null, () => loadMailbox(uid), ['letters', 'blocks'], 'letters')
  const future = useLoad(uid ? `letters-to-self:${uid}` : null, loadLettersToSelf, ['letters'], 'letters-to-self')
  const drafts = useLoad(uid ? `letter-drafts:${uid}` : null, () => draftsOf(uid), ['letters'])

  const redraft = useEffectEvent(() => void drafts.reload())
  useEffect(() => onDrafts(() => redraft()), [])

  const mailbox = load.data?.state === 'ready' ? load.data.value : NO_POST
  const sealed = future.data?.state === 'ready' ? future.data.value : null
  const others = [...mailbox.letters.filter((letter) => isMine(letter, uid)), ...(sealed ?? [])]
  const wait = lookIn(
    mailbox.coming,
    others.map(({ deliverAt }) => deliverAt),
    now,
  )
  const look = useEffectEvent(() => {
    setLookedAt(Date.now())
    void load.reload()
    void future.reload()
  })
  // Each minute anew, also after the phone has slept: what hasn't come yet is looked for until it has.
  useEffect(() => {
    if (wait === null) return
    const timer = setTimeout(() => look(), Math.max(0, now + wait - Date.now()))
    return () => clearTimeout(timer)
  }, [wait, now])

  return {
    load,
    mailbox,
    /** Null where the server has no letters to oneself. */
    sealed,
    future,
    drafts,
    /** A letter counts as read from its first moment, and a cancelled one is gone, before the lists are there anew. */
    opened: (id: string) =>
      load.change((data) => {
        if (data.state !== 'ready') return data
        const openedAt = new Date().toISOString()
        const letters = data.value.letters.map((letter) => (letter.id === id ? { ...letter, openedAt } : letter))
        return { ...data, value: { ...data.value, letters } }
      }),
    gone: (id: string) =>
      future.change((data) =>
        data.state === 'ready' ? { ...data, value: data.value.filter((letter) => letter.id !== id) } : data,
      ),
    now: new Date(now),
  }
}
