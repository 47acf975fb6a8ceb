import { KNOWN } from './data/known'

/** The longest emoji, in code points. */
const LONGEST = 10

/** The skin tones by their index; the first is none. */
export const TONES = ['', '\u{1F3FB}', '\u{1F3FC}', '\u{1F3FD}', '\u{1F3FE}', '\u{1F3FF}']

/** An emoji without its skin tones and without the mark that asks for colours. */
export const normalForm = (text: string) => text.replace(/[\uFE0F\u{1F3FB}-\u{1F3FF}]/gu, '')

let known: Set<string> | undefined
/** What emoji begin with: most texts begin otherwise, and nothing more of them is looked up. */
let starts: Set<string> | undefined

function isKnown(normal: string): boolean {
  known ??= new Set(normalForm(KNOWN).trim().split(/\s/))
  return known.has(normal)
}

function canBegin(point = ''): boolean {
  starts ??= new Set(
    KNOWN.trim()
      .split(/\s+/)
      .map((emoji) => [...emoji][0] ?? ''),
  )
  return starts.has(point) || normalForm(point) === ''
}

/** The emoji that make up a text, or null where it holds anything else, nothing, or more than `max`. */
export function emojiOnly(text: string, max = 3): string[] | null {
  const points = [...text.trim()]
  if (points.length === 0 || points.length > max * LONGEST) return null
  const found: string[] = []
  for (let at = 0; at < points.length; ) {
    if (/\s/.test(points[at] ?? '')) {
      at += 1
      continue
    }
    const emoji = emojiAt(points, at)
    if (!emoji || found.length === max) return null
    found.push(emoji.join(''))
    at += emoji.length
  }
  return found
}

/** The longest run that is an emoji: a family or a flag is one, not its members. */
function emojiAt(points: string[], at: number): string[] | null {
  if (!canBegin(points[at])) return null
  for (let length = Math.min(LONGEST, points.length - at); length > 0; length--) {
    const run = points.slice(at, at + length)
    if (isKnown(normalForm(run.join('')))) return run
  }
  return null
}

export function isSingleEmoji(text: string): boolean {
  const trimmed = text.trim()
  return trimmed !== '' && trimmed.length <= 24 && isKnown(normalForm(trimmed))
}

/** Gives the first person of a plain emoji a skin tone. */
export function withTone(emoji: string, tone: number): string {
  if (!tone) return emoji
  const [first = '', ...rest] = [...emoji]
  if (rest[0] === '\uFE0F') rest.shift()
  return first + TONES[tone] + rest.join('')
}
