/*
 * Draws a Line from the rules, in the danger colour if it is a problem and in soft ink otherwise.
 */
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import type { Line } from './maker-rules'

/** Says how things stand with a bot. */
export function LineText({ line }: { line: Line }) {
  const look = useNotebook()
  return (
    <Text style={face(look, 'regular', 14, { color: line.isProblem ? look.danger : look.inkSoft, lineHeight: 20 })}>
      {line.text}
    </Text>
  )
}
