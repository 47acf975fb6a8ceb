import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'

/** What a card of this page is about. */
export function CardTitle({ text, lines }: { text: string; lines?: number }) {
  return (
    <Text
      role="heading"
      aria-level={2}
      numberOfLines={lines}
      style={face(useNotebook(), 'bold', 17, { lineHeight: 23, letterSpacing: -0.2 })}
    >
      {text}
    </Text>
  )
}
