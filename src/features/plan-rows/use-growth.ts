import { useRef } from 'react'
import { useLoad } from '@/core/data/use-load'
import { type Growth, loadGrowth, mergeGrowth } from './habits-and-plans'

/** The person's habits and plans. A half that can't be loaded anew stays as it was. */
export function useGrowth(uid: string) {
  const last = useRef<Growth | null>(null)
  return useLoad(
    uid ? `growth:${uid}` : null,
    async () => {
      const found = mergeGrowth(last.current, await loadGrowth(uid))
      if (!found) throw new Error('Neither habits nor plans could be loaded')
      last.current = found
      return found
    },
    ['habits', 'habit_logs'],
    'growth',
  )
}
