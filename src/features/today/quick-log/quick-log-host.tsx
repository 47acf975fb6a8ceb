import { Suspense, useEffect, useEffectEvent, useState } from 'react'
import { lazy } from '@/core/lazy'
import { useUserId } from '@/core/session/session'
import type { CheckinRow } from '@/features/moods/checkin-store'
import { bump } from '@/ui/haptics'

const QuickLogSheet = lazy(() => import('./quick-log-sheet'))

let openHost: (() => void) | null = null

/** Opens the quick log over whichever tab is on the screen. */
export function openQuickLog() {
  if (!openHost) return
  bump()
  openHost()
}

const listeners = new Set<(row: CheckinRow) => void>()

/** Hears of check-ins that are saved here, while the screen below shows an older one. */
export function onQuickCheckin(listener: (row: CheckinRow) => void): () => void {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

const tellCheckin = (row: CheckinRow) => {
  for (const listener of listeners) listener(row)
}

/** Stands once beside the tabs. The sheet's code comes with its first opening. */
export function QuickLogHost() {
  const userId = useUserId()
  const [visible, setVisible] = useState(false)
  const [openings, setOpenings] = useState(0)

  const open = useEffectEvent(() => {
    setVisible(true)
    setOpenings(openings + 1)
  })
  useEffect(() => {
    const mine = () => open()
    openHost = mine
    return () => {
      if (openHost === mine) openHost = null
    }
  }, [])

  if (openings === 0 || !userId) return null
  return (
    <Suspense fallback={null}>
      <QuickLogSheet
        uid={userId}
        visible={visible}
        openings={openings}
        onClose={() => setVisible(false)}
        onCheckin={tellCheckin}
      />
    </Suspense>
  )
}
