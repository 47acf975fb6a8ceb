/** "1:30", and "-0:05" for what is over. */
export function formatRest(seconds: number): string {
  const whole = Math.abs(seconds)
  return `${seconds < 0 ? '-' : ''}${Math.floor(whole / 60)}:${String(whole % 60).padStart(2, '0')}`
}

/** How much of a rest is left at a moment, in whole seconds; below 0 once it runs over. */
export const restLeft = (startedAt: number, target: number, now: number): number =>
  target - Math.max(0, Math.floor((now - startedAt) / 1000))
