import type { FadeInDown, FadeInLeft, FadeInRight } from 'react-native-reanimated'

/** Lets an entrance start this far below its place, instead of the platform's own distance. */
export const fromBelow = (distance: number, entrance: FadeInDown) =>
  entrance.withInitialValues({ opacity: 0, transform: [{ translateY: distance }] })

export const fromRight = (distance: number, entrance: FadeInRight) =>
  entrance.withInitialValues({ opacity: 0, transform: [{ translateX: distance }] })

export const fromLeft = (distance: number, entrance: FadeInLeft) =>
  entrance.withInitialValues({ opacity: 0, transform: [{ translateX: -distance }] })
