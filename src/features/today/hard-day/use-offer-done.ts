import { useCallback, useState } from 'react'
import { useVisit } from '@/core/use-visit'
import { markOfferDone, offerDoneOn } from '@/features/writing/hard-day/hard-day-store'

/** Whether the day's offer is done with: undefined until the phone has looked. The page that it opens may end it. */
export function useOfferDone(uid: string, date: string): [done: boolean | undefined, mark: () => void] {
  const [known, setKnown] = useState<{ uid: string; day: string | null } | null>(null)
  const look = useCallback(() => {
    if (!uid) return
    let live = true
    offerDoneOn(uid).then((day) => live && setKnown({ uid, day }))
    return () => {
      live = false
    }
  }, [uid])
  useVisit(look)

  const mark = () => {
    setKnown({ uid, day: date })
    markOfferDone(uid, date)
  }
  return [known?.uid === uid && uid ? known.day === date : undefined, mark]
}
