export type BreathPhase = {
  label: string
  seconds: number
  /** What the breathing shape does meanwhile: grow to full, shrink, or hold its size. */
  to: 'full' | 'empty' | 'stay'
}
export type BreathPattern = { key: string; name: string; about: string; phases: BreathPhase[] }

const breathe = (label: string, seconds: number, to: BreathPhase['to']): BreathPhase => ({ label, seconds, to })

export const BREATH_PATTERNS: BreathPattern[] = [
  {
    key: 'calm',
    name: 'Slow breathing',
    about: 'In for 4, out for 6. A longer out breath.',
    phases: [breathe('Breathe in', 4, 'full'), breathe('Breathe out', 6, 'empty')],
  },
  {
    key: 'box',
    name: 'Box breathing',
    about: 'In, hold, out, hold. Four counts each.',
    phases: [
      breathe('Breathe in', 4, 'full'),
      breathe('Hold', 4, 'stay'),
      breathe('Breathe out', 4, 'empty'),
      breathe('Hold', 4, 'stay'),
    ],
  },
  {
    key: '478',
    name: '4 7 8',
    about: 'In for 4, hold for 7, out for 8.',
    phases: [breathe('Breathe in', 4, 'full'), breathe('Hold', 7, 'stay'), breathe('Breathe out', 8, 'empty')],
  },
  {
    key: 'long-exhale',
    name: 'Long exhale',
    about: 'Two breaths in through the nose, then one long breath out.',
    phases: [breathe('Breathe in', 2, 'full'), breathe('Breathe in', 1, 'stay'), breathe('Breathe out', 6, 'empty')],
  },
]

/** Lengths offered for sitting quietly. */
export const SIT_MINUTES = [3, 5, 10, 15, 20, 30]

/** Where a pattern that repeats without end stands after so many seconds. */
export function phaseAt(
  { phases }: Pick<BreathPattern, 'phases'>,
  elapsedSeconds: number,
): { index: number; progress: number; cycles: number } {
  const cycle = phases.reduce((sum, { seconds }) => sum + seconds, 0)
  if (cycle <= 0) return { index: 0, progress: 0, cycles: 0 }
  const elapsed = Math.max(0, elapsedSeconds)
  const cycles = Math.floor(elapsed / cycle)
  let rest = elapsed - cycles * cycle
  for (const [index, { seconds }] of phases.entries()) {
    if (rest < seconds) return { index, progress: rest / seconds, cycles }
    rest -= seconds
  }
  return { index: phases.length - 1, progress: 1, cycles }
}

/** The phase of a breath after so many whole seconds, how many of its own are left, and the how manieth it is. */
export function breathAt(pattern: BreathPattern, seconds: number) {
  const { index, progress, cycles } = phaseAt(pattern, seconds)
  const phase = pattern.phases[index]
  if (!phase) return null
  const left = Math.max(1, Math.round(phase.seconds * (1 - progress)))
  return { step: cycles * pattern.phases.length + index, label: phase.label, to: phase.to, left }
}
