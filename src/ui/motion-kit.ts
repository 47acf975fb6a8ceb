/** The one import point through which screens reach the motion of the app. */
export { Sheet } from './motion/bottom-sheet'
export { Burst, emojiShower, ShowerLayer } from './motion/bursts'
export { CountUp } from './motion/count-up'
export { CountdownRing } from './motion/countdown-ring'
export { DoneLine } from './motion/done-line'
export { EmptyArt } from './motion/empty-art'
export { Gliding } from './motion/gliding'
export { LaunchCurtain } from './motion/launch-curtain'
export { planMilestone, planMilestoneWords, streakMilestone } from './motion/milestones'
export { KeptHost } from './motion/moments'
export { finishMoment, keptMoment, sealMoment } from './motion/raise-moments'
export { Seal } from './motion/seal'
export { SheetBody } from './motion/sheet-body'
export { ToastHost, toast } from './motion/toast'
export {
  appear,
  DUR,
  EASE,
  rise,
  SPRING,
  STAGGER,
  settle,
  stepBack,
  stepIn,
  TRAVEL,
  timing,
  vanish,
} from './motion/tokens'
