import type { MyCircle } from '../my-circles'

/** A circle waits for whoever hasn't ticked its habit today and isn't away. */
export const waits = ({ habit, away }: MyCircle): boolean => !!habit && !habit.mine && !away

/** Those that wait first. One that was just ticked here keeps its place until the tab is come back to. */
export function inTabOrder(circles: readonly MyCircle[], tickedHere: ReadonlySet<string>): MyCircle[] {
  const rank = (circle: MyCircle) => (waits(circle) || tickedHere.has(circle.id) ? 0 : 1)
  return [...circles].sort((a, b) => rank(a) - rank(b))
}

/** As it stands once the person has ticked its habit. Who is away isn't counted. */
export function withMyTick(circle: MyCircle): MyCircle {
  const { habit, away } = circle
  if (!habit || habit.mine) return circle
  const done = away ? habit.done : Math.min(habit.done + 1, habit.total)
  const isFull = done === habit.total && done > habit.done
  return { ...circle, habit: { ...habit, mine: true, done, streak: habit.streak + (isFull ? 1 : 0) } }
}
