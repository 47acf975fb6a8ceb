import type { TestNode } from 'test-renderer'
import { Card } from '@/ui/notebook/card'

type Piece = Exclude<TestNode, string>

/** What somebody misses who doesn't see the screen but hears it. */
export function missedByEar(screen: TestNode): string[] {
  /** So many cards need no title of their own: the first below a page's, and all below a section's. */
  let titled = 0

  const missed = (node: TestNode, isCovered = false): string[] => {
    if (typeof node === 'string' || isHidden(node)) return []
    const isFound = isCard(node)
    // The first level is a page's own title.
    if (isHeading(node) && !isCovered) titled = node.props['aria-level'] === 1 ? 1 : Number.POSITIVE_INFINITY
    if (isFound && !isCovered) titled -= 1
    const own = isStop(node)
      ? [...missedAt(node), ...stopsIn(node)]
      : isFound && !isCovered && titled < 0
        ? missedOn(node)
        : []
    return [...own, ...node.children.flatMap((child) => missed(child, isCovered || isStop(node) || isFound))]
  }
  return missed(screen)
}

/** At something that a screen reader stops at: it then says only that thing's label, if it has one. */
function missedAt(stop: Piece): string[] {
  const within = textsIn(stop)
  const label = labelOf(stop)
  if (!label) return within.length > 0 || !stop.props.onClick ? [] : ['Something to press has no name']
  // "Edit" may be said as "Change your comment".
  if (wordsOf(within.join(' ')).length === 1 && !/\d/.test(within.join())) return []
  const said = [label, stop.props.accessibilityHint, stop.props['aria-valuetext']].join(' ')
  const left = within.filter((text) => !tells(said, text))
  return left.length === 0 ? [] : [`"${label}" leaves out "${left.join(' ')}"`]
}

/** What is only read within something to press is said with it, but for time that runs: it needs no stop of its own. */
function stopsIn(stop: Piece): string[] {
  if (!stop.props.onClick) return []
  const isRead = (piece: Piece) => isStop(piece) && !piece.props.onClick && piece.props.role !== 'timer'
  return stop
    .queryAll((piece) => piece !== stop && isRead(piece) && labelOf(piece) !== '' && !isUnheard(piece, stop))
    .map((piece) => `"${labelOf(piece)}" is a stop within another`)
}

const isUnheard = (piece: Piece, from: Piece): boolean =>
  piece !== from && (isHidden(piece) || (!!piece.parent && isUnheard(piece.parent, from)))

function missedOn(card: Piece): string[] {
  const texts = textsIn(card, true)
  const hasTitle = card.queryAll(isHeading).length > 0 || beginsWithPress(card)
  return hasTitle || texts.length < 2 ? [] : [`A card has no heading: "${texts.join(' ')}"`]
}

/** A title that is pressed is a button, and a field says what it is. */
function beginsWithPress(piece: Piece): boolean {
  const first = piece.children.find(
    (child) => typeof child !== 'string' && !isHidden(child) && (isField(child) || hasWords(child)),
  ) as Piece
  if (!first || isField(first)) return !!first
  return (isStop(first) && !!first.props.onClick && hasWords(first)) || beginsWithPress(first)
}

const isField = ({ type }: Piece) => type === 'TextInput'
const labelOf = ({ props }: Piece): string => props['aria-label'] ?? props.accessibilityLabel ?? ''
const isHeading = ({ props }: Piece) => props.role === 'heading'
const isStop = ({ props }: Piece) => props.accessible === true
const isHidden = ({ props }: Piece) => props['aria-hidden'] === true

/** What is read of a piece; what a screen reader stops at within it is read there. */
function textsIn(piece: Piece, all = false): string[] {
  return piece.children.flatMap((child) => {
    if (typeof child === 'string') return child.trim() ? [child] : []
    if (isHidden(child) || (!all && isStop(child))) return []
    const label = labelOf(child)
    return label ? [label] : textsIn(child, all)
  })
}

const hasWords = (piece: Piece) => wordsOf(textsIn(piece, true).join(' ')).length > 0

/** A letter alone is a weekday's, or somebody's first. */
const wordsOf = (text: string) => text.toLowerCase().match(/\p{L}{2,}|\p{N}+/gu) ?? []

/** "Monday" also says "Mon", and "minutes" say "min". */
function tells(said: string, text: string): boolean {
  const heard = wordsOf(said)
  return wordsOf(text).every((word) => heard.some((one) => (/\d/.test(word) ? one === word : one.startsWith(word))))
}

/** The outermost piece that a `Card` draws. */
function isCard({ unstable_fiber }: Piece): boolean {
  let above = unstable_fiber?.return
  while (above && typeof above.type !== 'string') {
    if (above.type === Card) return true
    above = above.return
  }
  return false
}
