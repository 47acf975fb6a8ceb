/** Above the earth's own pull, in m/s²: a foot came down. */
const STRIDE = 11.5
/** Nobody takes two steps within this time. */
const SHORTEST_MS = 250

const hasSensor = () => typeof DeviceMotionEvent !== 'undefined'

export const stepPermission = async () => ({ granted: hasSensor(), canAsk: false })
export const askStepPermission = async (): Promise<boolean> => hasSensor()

/** The browser's twin counts the jolts of whatever is carried about. */
export function watchSteps(tell: (steps: number) => void): () => void {
  let steps = 0
  let last = 0
  const feel = ({ accelerationIncludingGravity: pull }: DeviceMotionEvent) => {
    const now = Date.now()
    if (Math.hypot(pull?.x ?? 0, pull?.y ?? 0, pull?.z ?? 0) < STRIDE || now - last < SHORTEST_MS) return
    last = now
    steps += 1
    tell(steps)
  }
  window.addEventListener('devicemotion', feel)
  return () => window.removeEventListener('devicemotion', feel)
}
