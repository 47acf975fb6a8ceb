import {
  Easing,
  type EasingFunctionFactory,
  FadeIn,
  FadeInDown,
  FadeInLeft,
  FadeInRight,
  FadeOut,
  type LayoutAnimationFunction,
  ReduceMotion,
  withTiming,
} from 'react-native-reanimated'
import { fromBelow, fromLeft, fromRight } from './enter-from'
import { glidesHeld } from './held-glides'

/** Durations in milliseconds. */
export const DUR = { press: 90, quick: 160, base: 240, calm: 320, draw: 420, count: 650, settle: 1500 } as const

/** Things arrive with `out`, leave with `in`, move in place with `move`; the lamp swings with `sway`. */
export const EASE = {
  out: Easing.bezier(0.05, 0.7, 0.1, 1),
  in: Easing.bezier(0.3, 0, 0.8, 0.15),
  move: Easing.bezier(0.2, 0, 0, 1),
  sway: Easing.bezier(0.37, 0, 0.63, 1),
}

export const SPRING = {
  press: { mass: 0.35, damping: 14, stiffness: 300, reduceMotion: ReduceMotion.System },
  settle: { mass: 0.6, damping: 20, stiffness: 220, reduceMotion: ReduceMotion.System },
}

/** Distances in points. */
export const TRAVEL = { enter: 10, sheet: 24 } as const

/** The gap between neighbours of a list that enter one after another. */
export const STAGGER = 45
const LAST_STAGGERED = 6
const STEP = 18

/** The setting of every timed animation. It may be called on the interface thread too. */
export function timing(duration: number, easing: EasingFunctionFactory = EASE.out) {
  'worklet'
  return { duration, easing, reduceMotion: ReduceMotion.System }
}

/** Entrance of cards and rows, given the place in the list. */
export const rise = (position = 0) =>
  fromBelow(TRAVEL.enter, FadeInDown.delay(Math.min(position, LAST_STAGGERED) * STAGGER))
    .duration(DUR.calm)
    .easing(EASE.out)
    .reduceMotion(ReduceMotion.System)

/** Entrance without movement, after a delay in milliseconds. */
export const appear = (delay = 0) => FadeIn.duration(DUR.base).delay(delay).reduceMotion(ReduceMotion.System)

export const vanish = () => FadeOut.duration(DUR.quick).reduceMotion(ReduceMotion.System)

/** Entrance of a flow's next step. */
export const stepIn = () =>
  fromRight(STEP, new FadeInRight()).duration(DUR.calm).easing(EASE.out).reduceMotion(ReduceMotion.System)

/** Entrance when a flow goes back a step. */
export const stepBack = () =>
  fromLeft(STEP, new FadeInLeft()).duration(DUR.calm).easing(EASE.out).reduceMotion(ReduceMotion.System)

/** Layout transition: the view moves to its new place and size, at once while nothing may glide. */
export const settle: LayoutAnimationFunction = (values) => {
  'worklet'
  const moved = timing(glidesHeld.get() ? 0 : DUR.base, EASE.move)
  return {
    initialValues: {
      originX: values.currentOriginX,
      originY: values.currentOriginY,
      width: values.currentWidth,
      height: values.currentHeight,
    },
    animations: {
      originX: withTiming(values.targetOriginX, moved),
      originY: withTiming(values.targetOriginY, moved),
      width: withTiming(values.targetWidth, moved),
      height: withTiming(values.targetHeight, moved),
    },
  }
}
