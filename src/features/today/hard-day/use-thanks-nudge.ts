import { useEffect, useState } from 'react'
import type { MoodFamily } from '@/features/moods/mood-rules'
import { MIND_COPY_APPROVED, offersThanks, thanksNudgeDue } from '@/features/moods/mood-signal-rules'
import { store } from '@/platform/store'

const key = (uid: string) => `wendlow:mind:thanks-nudge:${uid}`

/** Whether today's idea is to thank somebody: all day, and then not for a week. */
export function useThanksNudge(uid: string, today: string, family: MoodFamily | null, allowed: boolean): boolean {
  const [known, setKnown] = useState<{ uid: string; day: string | null } | null>(null)
  useEffect(() => {
    if (!MIND_COPY_APPROVED || !uid) return
    let live = true
    store.get(key(uid)).then(
      (day) => live && setKnown({ uid, day }),
      () => {},
    )
    return () => {
      live = false
    }
  }, [uid])

  const read = known?.uid === uid ? known : null
  const due = read !== null && allowed && offersThanks(family) && thanksNudgeDue(read.day, today)
  const isFirst = due && read.day !== today
  useEffect(() => {
    if (!isFirst) return
    // Known here as well: a phone that stays open over night isn't asked again tomorrow.
    setKnown({ uid, day: today })
    store.set(key(uid), today).catch(() => {})
  }, [isFirst, uid, today])
  return due
}
