import type { MyCircle } from '../my-circles'
import type { ChatLine } from './chat-lines'

export type ChatLines = ReadonlyMap<string, ChatLine> | null

/** A circle waits for whoever hasn't ticked its habit today and isn't away. */
export const waits = ({ habit, away }: MyCircle): boolean => !!habit && !habit.mine && !away

/**
 * Those that wait first, then those whose chat names the person, then by what was last said. One that was just ticked here
 * keeps its place until the tab is come back to.
 */
export function inTabOrder(
  circles: readonly MyCircle[],
  chats: ChatLines,
  tickedHere: ReadonlySet<string>,
): MyCircle[] {
  const rank = (circle: MyCircle) => {
    const first = waits(circle) || tickedHere.has(circle.id)
    return (first ? 0 : 2) + (chats?.get(circle.id)?.mentions ? 0 : 1)
  }
  const at = ({ id }: MyCircle) => Date.parse(chats?.get(id)?.at ?? '') || 0
  return [...circles].sort((a, b) => rank(a) - rank(b) || at(b) - at(a))
}

/** As it stands once the person has ticked its habit. Who is away isn't counted. */
export function withMyTick(circle: MyCircle): MyCircle {
  const { habit, away } = circle
  if (!habit || habit.mine) return circle
  const done = away ? habit.done : Math.min(habit.done + 1, habit.total)
  const isFull = done === habit.total && done > habit.done
  return { ...circle, habit: { ...habit, mine: true, done, streak: habit.streak + (isFull ? 1 : 0) } }
}
