import type { ReactNode } from 'react'

const NO_BREAK = '\u00a0'
const UNITS =
  /([0-9]) (?=(?:h|hours?|min|minutes?|s|sec|seconds?|k?m|cm|mm|k?g|mg|lbs?|oz|ml|l|k?cal|kJ|[ap]m|[AP]M)(?![\w']))/g

/** A number stays on the line of its unit: "49 min". */
export function withHeldUnits(children: ReactNode): ReactNode {
  if (typeof children === 'string') return children.replace(UNITS, `$1${NO_BREAK}`)
  if (!Array.isArray(children) || !children.every(isPlain)) return children
  return withHeldUnits(children.join(''))
}

const isPlain = (part: unknown) => typeof part === 'string' || typeof part === 'number'
