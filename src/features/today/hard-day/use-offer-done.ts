import { useEffect, useState } from 'react'
import { markOfferDone, offerDoneOn } from '@/features/writing/hard-day/hard-day-store'

/** Whether the day's offer is done with: undefined until the phone has looked. */
export function useOfferDone(uid: string, date: string): [done: boolean | undefined, mark: () => void] {
  const [known, setKnown] = useState<{ uid: string; day: string | null } | null>(null)
  useEffect(() => {
    if (!uid) return
    let live = true
    offerDoneOn(uid).then((day) => live && setKnown({ uid, day }))
    return () => {
      live = false
    }
  }, [uid])

  const mark = () => {
    setKnown({ uid, day: date })
    markOfferDone(uid, date)
  }
  return [known?.uid === uid && uid ? known.day === date : undefined, mark]
}
