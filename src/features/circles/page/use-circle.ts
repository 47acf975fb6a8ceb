import { createContext, useContext, useEffect, useState } from 'react'
import { type Load, useLoad } from '@/core/data/use-load'
import { useToday } from '@/core/day/use-today'
import { useUserId } from '@/core/session/session'
import { type Circle, loadCircle } from './circle-store'

/** `circle` is null for somebody who isn't in it. */
export type CircleLoad = Load<{ circle: Circle | null }> & {
  /** Shows something of the circle ahead of the server. */
  show: (parts: Partial<Circle> | ((circle: Circle) => Partial<Circle>)) => void
}

const FOLLOWS = [
  'circles',
  'circle_members',
  'circle_habits',
  'circle_habit_checkins',
  'circle_away',
  'circle_mutes',
  'circle_diary_shares',
  'users',
  'blocks',
] as const

/** The circle's page gives its load to all that stands on it: what one card changes, the others show at once. */
export const CircleShown = createContext<(CircleLoad & { id: string }) | null>(null)

/**
 * A circle with its members and its habit. On its page the cards share the page's own load, so none of them asks again; a
 * tick shown ahead of the server goes through `show`.
 */
export function useCircle(id: string): CircleLoad {
  const uid = useUserId()
  const shown = useContext(CircleShown)
  const shared = shown?.id === id ? shown : null
  const own = useLoad(
    uid && id && !shared ? `circle:${uid}:${id}` : null,
    async () => ({ circle: await loadCircle(uid, id) }),
    FOLLOWS,
    { name: `circle:${id}`, keeps: ({ circle }) => circle !== null },
  )
  // At midnight the others have a new day as well.
  const today = useToday()
  const [day, setDay] = useState(today)
  const { reload } = own
  useEffect(() => {
    if (shared || day === today) return
    setDay(today)
    void reload()
  }, [shared, day, today, reload])
  const show: CircleLoad['show'] = (parts) =>
    own.change(({ circle }) => ({
      circle: circle && { ...circle, ...(typeof parts === 'function' ? parts(circle) : parts) },
    }))
  return shared ?? { ...own, show }
}
