import { useEffect, useState } from 'react'
import { onAppState } from '@/platform/app-state'
import { noticePermission } from '@/platform/notifications'

/** Whether the phone was found not to let the app notify. Whoever comes back from its settings may have allowed it there. */
export function useRefused() {
  const [refused, setRefused] = useState(false)
  useEffect(() => {
    if (!refused) return
    return onAppState(async () => setRefused(!(await noticePermission()).granted))
  }, [refused])
  return [refused, setRefused] as const
}
