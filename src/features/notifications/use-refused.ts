import { useEffect, useEffectEvent, useState } from 'react'
import { onAppState } from '@/platform/app-state'
import { noticePermission } from '@/platform/notifications'

/** Whether the phone was found not to let the app notify. Whoever comes back from its settings may have allowed it there. */
export function useRefused() {
  const [refused, setRefused] = useState(false)
  useOnceAllowed(refused, () => setRefused(false))
  return [refused, setRefused] as const
}

/** For what says by itself that the phone refuses: `end` takes that back when somebody comes back who has allowed it. */
export function useOnceAllowed(refused: boolean, end: () => unknown) {
  const allowed = useEffectEvent(end)
  useEffect(() => {
    if (!refused) return
    return onAppState(async () => {
      if ((await noticePermission()).granted) allowed()
    })
  }, [refused])
}
