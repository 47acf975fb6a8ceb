import { Pedometer } from 'expo-sensors'

/** Whether the steps may be counted: asked for once a screen is at rest, and only looked at from then on. */
export async function stepPermission(): Promise<{ granted: boolean; canAsk: boolean }> {
  if (!(await Pedometer.isAvailableAsync())) return { granted: false, canAsk: false }
  const { granted, canAskAgain } = await Pedometer.getPermissionsAsync()
  return { granted, canAsk: !granted && canAskAgain }
}

export const askStepPermission = async (): Promise<boolean> => (await Pedometer.requestPermissionsAsync()).granted

/** Tells the steps since this call, until the function that it answers is called. Needs the permission. */
export function watchSteps(tell: (steps: number) => void): () => void {
  // The phone's count runs on for all who watch, and begins at one: the first report is this watch's zero.
  let zero: number | undefined
  const watch = Pedometer.watchStepCount(({ steps }) => {
    if (!Number.isFinite(steps)) return
    zero ??= steps
    tell(Math.max(0, Math.round(steps - zero)))
  })
  return () => watch.remove()
}
