/** How the day's hour greets. */
export function greetingAt(hour: number): string {
  if (hour < 5) return 'Still up'
  if (hour < 12) return 'Good morning'
  if (hour < 17) return 'Good afternoon'
  return hour < 22 ? 'Good evening' : 'Winding down'
}

/** The part of a name before its first blank; somebody without a name is "you". */
export const firstNameOf = (displayName?: string | null): string => displayName?.trim().split(/\s/)[0] || 'you'
