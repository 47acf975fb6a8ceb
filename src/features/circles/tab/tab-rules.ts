import type { MyCircle } from '../my-circles'
import type { ChatLine } from './chat-lines'

export type ChatLines = ReadonlyMap<string, ChatLine> | null

/** A circle waits for whoever hasn't ticked its habit today and isn't away. */
export const waits = ({ habit, away }: MyCircle): boolean => !!habit && !habit.mine && !away

/** Those that wait first, then those whose chat names the person, then by what was last said. */
export function inTabOrder(circles: readonly MyCircle[], chats: ChatLines): MyCircle[] {
  const rank = (circle: MyCircle) => (waits(circle) ? 0 : 2) + (chats?.get(circle.id)?.mentions ? 0 : 1)
  const at = ({ id }: MyCircle) => Date.parse(chats?.get(id)?.at ?? '') || 0
  return [...circles].sort((a, b) => rank(a) - rank(b) || at(b) - at(a))
}

/** As it stands once the person has ticked its habit, or taken that back. Who is away isn't counted. */
export function withMyTick(circle: MyCircle, mine = true): MyCircle {
  const { habit, away } = circle
  if (!habit || habit.mine === mine) return circle
  const step = mine ? 1 : -1
  const done = away ? habit.done : Math.max(0, Math.min(habit.done + step, habit.total))
  const fullDay = done !== habit.done && Math.max(done, habit.done) === habit.total ? step : 0
  return { ...circle, habit: { ...habit, mine, done, streak: habit.streak + fullDay } }
}
