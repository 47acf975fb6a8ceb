import { activateKeepAwakeAsync, deactivateKeepAwake } from 'expo-keep-awake'

let holders = 0

/** Keeps the screen on until the function that it answers is called. Android ends an app's timers with the light. */
export function keepAwake(): () => void {
  holders += 1
  const tag = `wendlow-${holders}`
  const lit = activateKeepAwakeAsync(tag).catch(() => {})
  return () => void lit.then(() => deactivateKeepAwake(tag)).catch(() => {})
}
