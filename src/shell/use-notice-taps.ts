import { type Href, useRouter } from 'expo-router'
import { useEffect } from 'react'
import { joined } from '@/core/joins'
import { hasPath } from '@/core/paths'
import { type NoticeTap, onNoticeTap } from '@/platform/notifications'

/** Opens the screen that a tapped notification names, unless a feature takes the tap for its own. */
export function useNoticeTaps(canOpen: boolean) {
  const router = useRouter()
  useEffect(() => {
    if (!canOpen) return
    return onNoticeTap(async (tap) => {
      const url = tap.content.data?.url
      if (await isTaken(tap)) return
      // Only the app's own screens: a push message is no reason to open a web page, or one that isn't there.
      if (typeof url === 'string' && hasPath(url)) router.push(url as Href)
    })
  }, [canOpen, router])
}

async function isTaken(tap: NoticeTap): Promise<boolean> {
  for (const take of joined('noticeButtons')) {
    if (await take(tap).catch(() => false)) return true
  }
  return false
}
