import { useEffect, useRef } from 'react'
import { useLoad } from '@/core/data/use-load'
import { type Growth, loadGrowth, mergeGrowth } from './habits-and-plans'
import { mayHavePlans } from './plans-store'

/** Half an answer takes nothing away that the phone has kept. */
const keepsWhole = ({ habitsLoaded, plansLoaded }: Growth) =>
  (habitsLoaded && (plansLoaded || !mayHavePlans())) || ('earlier' as const)

/** The person's habits and plans. A half that can't be loaded anew stays as it was. */
export function useGrowth(uid: string) {
  const shown = useRef<Growth | null>(null)
  const load = useLoad<Growth>(
    uid ? `growth:${uid}` : null,
    async () => {
      const found = await loadGrowth(uid)
      if (!found) throw new Error('Neither habits nor plans could be loaded')
      return mergeGrowth(shown.current, found) ?? found
    },
    ['habits', 'habit_logs'],
    { name: 'growth', keeps: keepsWhole },
  )
  const { data } = load
  useEffect(() => {
    shown.current = data
  }, [data])
  return load
}
