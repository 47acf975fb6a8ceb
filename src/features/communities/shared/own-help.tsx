import { useCallback, useState, useSyncExternalStore } from 'react'
import type { Answer } from '@/core/data/answer'
import { onRead } from '@/core/data/changed'
import { onFound, openDraft } from '@/core/data/form-draft'
import { sentAgain } from '@/core/data/last-press'
import { draftsUnder } from '@/core/data/long-words/own-draft'
import { lookFor } from '@/core/data/unanswered'
import { useVisit } from '@/core/use-visit'
import { HelplineSheet } from '@/features/moods/support/helpline-sheet'

/** A post or reply that sounds as if its writer might need somebody. */
type Worrying = { uid: string; id: string; status: string; isPost: boolean }

let worrying: Worrying | null = null
const listeners = new Set<() => void>()
const subscribe = (listener: () => void) => {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}
const latest = () => worrying

const offered = new Set<string>()

/** Its writer finds help where they are by now, or when they next come to a community. */
export function offerHelp(next: Worrying | null) {
  worrying = next
  if (next) offered.add(next.id)
  for (const listener of listeners) listener()
}

/** Where what was begun lies on the phone, by the person. */
const FORMS = {
  'wendlow:community:draft': 'community_posts',
  'draft:wendlow:community:reply': 'community_replies',
} as const
type Found = { author_id: string; status: string; crisis_signal: boolean }

// Words whose answer got lost were said not to be sent, and stand there all the same.
onFound(async (table, id) => {
  if (!Object.values<string>(FORMS).includes(table) || offered.has(id)) return
  const found = await sentAgain(() => lookFor(table, 'author_id, status, crisis_signal', 'id', id))
  const row = found.state === 'ready' ? (found.value as Found | null) : null
  if (!row?.crisis_signal || offered.has(id)) return
  offerHelp({ uid: row.author_id, id, status: row.status, isPost: table === 'community_posts' })
})

/** Lets the forms that the person has left look whether their words have arrived. */
async function lookForSent(uid: string) {
  for (const [form, table] of Object.entries(FORMS)) {
    const start = `${form}:${uid}:`
    for (const about of await draftsUnder(start))
      void openDraft(start + about, {}, table, true, undefined, false).open()
  }
}

const AFTER_MS = 1000
/** Communities in view. */
const looks = new Set<() => unknown>()

/** Where an answer gets lost, its writer may have left the form before, and be in the community already. */
export async function orLook<T>(sent: Promise<Answer<T>>): Promise<Answer<T>> {
  const answer = await sent
  const look = () => looks.forEach((one) => void one())
  if (answer.state === 'failed' && answer.why === 'offline') setTimeout(look, AFTER_MS)
  return answer
}

type Props = {
  uid: string
  /** Where the form of a post goes on to it. */
  onPost?: (id: string) => void
}

/** Whom to call, for whoever has just written of a crisis: also where they left while it was sent. */
export function OwnHelp({ uid, onPost }: Props) {
  const now = useSyncExternalStore(subscribe, latest, latest)
  const isOpen = now?.uid === uid
  const [last, setLast] = useState(now)
  // Its words stay while it closes.
  if (isOpen && now !== last) setLast(now)
  const post =
    last?.status === 'held'
      ? 'Your post will appear after a quick check by a person. '
      : 'Your post is up, so people here can answer. '
  const leadsOn = last?.isPost && onPost
  return (
    <HelplineSheet
      visible={isOpen}
      onClose={() => {
        offerHelp(null)
        if (leadsOn) leadsOn(last.id)
      }}
      title="Thank you for saying this"
      intro={`You're not alone. ${last?.isPost ? post : ''}If things feel like too much right now, these people are there to talk, any time.`}
      closeLabel={leadsOn ? 'Back to my post' : undefined}
    />
  )
}

/** The same in a community, for whoever has left a post or reply while it was sent, or whose answer got lost. */
export function LeftHelp({ uid }: { uid: string }) {
  const visit = useCallback(() => {
    const look = () => lookForSent(uid)
    void look()
    looks.add(look)
    const stop = onRead((table) => table === 'community_posts' && void look())
    return () => {
      looks.delete(look)
      stop()
    }
  }, [uid])
  useVisit(visit)
  return <OwnHelp uid={uid} />
}
