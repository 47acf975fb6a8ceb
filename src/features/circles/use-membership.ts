import { useCallback } from 'react'
import { changed } from '@/core/data/changed'
import { enterRoom } from '@/core/data/live'
import { useVisit } from '@/core/use-visit'

/**
 * Hears when somebody is taken out of a circle that they have before them: of rows that they may read no longer they are told
 * nothing, but the circle's room closes. All that follows its members then loads again, and says so by itself.
 */
export function useMembership(uid: string, circleId: string | null) {
  useVisit(
    useCallback(() => {
      if (!uid || !circleId) return
      const closed = () => changed('circle_members')
      return enterRoom(`room:circle_messages:${circleId}`, uid, { closed }).leave
    }, [uid, circleId]),
  )
}
