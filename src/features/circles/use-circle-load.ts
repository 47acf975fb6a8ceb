import { useEffect } from 'react'
import type { Follows } from '@/core/data/loads'
import { useLoad } from '@/core/data/use-load'
import { useUserId } from '@/core/session/session'
import { useCircle } from './page/use-circle'

/** Loads what a card on a circle's page shows, and again when the page is pulled down. */
export function useCircleLoad<T>(circleId: string, name: string, load: (uid: string) => Promise<T>, follows?: Follows) {
  const uid = useUserId()
  const { refreshing } = useCircle(circleId)
  const [card, day = ''] = name.split(':')
  const loaded = useLoad(
    uid && circleId ? `circle-${name}:${uid}:${circleId}` : null,
    () => load(uid),
    follows,
    `circle-${card}:${circleId} ${day}`,
  )
  const { reload } = loaded
  useEffect(() => {
    if (refreshing) void reload()
  }, [refreshing, reload])
  return loaded
}
