import type { ReactNode } from 'react'
import { partsWithin } from '../cut-text'

const NO_BREAK = '\u00a0'
const MEASURES = 'k?m|cm|mm|k?g|mg|lbs?|oz|ml|[lL]|litres?|k?cal|kJ'
const TIMES = '[ap]m|[AP]M|h|hours?|min|minutes?|s|sec|seconds?|days?|nights?|weeks?|months?|years?'
const COUNTED = 'steps?|pages?|meals?|exercises?|lines?|letters?|words?|pieces?'
const MONTHS = '(?:Jan|Feb|Mar|Apr|May|Jun|Jul|Aug|Sep|Oct|Nov|Dec)[a-z]*'
const UNITS = new RegExp(`([0-9]) (?=(?:${MEASURES}|${TIMES}|${COUNTED}|${MONTHS})(?![\\w']))`, 'g')

/**
 * A number stays on the line of its unit: "49 min", "3 exercises", "25 December". And what somebody wrote in Urdu or Arabic
 * stays in its part of the line.
 */
export function withHeldUnits(children: ReactNode): ReactNode {
  if (typeof children === 'string') return partsWithin(children).replace(UNITS, `$1${NO_BREAK}`)
  if (!Array.isArray(children) || !children.every(isPlain)) return children
  return withHeldUnits(children.join(''))
}

const isPlain = (part: unknown) => typeof part === 'string' || typeof part === 'number'
