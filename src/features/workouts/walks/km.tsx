import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { formatKm } from './geometry'

/** A distance as the greatest thing on its card. */
export function Km({ metres }: { metres: number }) {
  const look = useNotebook()
  return (
    <Text style={face(look, 'heavy', 46, { lineHeight: 54, letterSpacing: -1.5, fontVariant: ['tabular-nums'] })}>
      {formatKm(metres)}
      <Text style={face(look, 'semibold', 17, { color: look.inkSoft, lineHeight: 22, letterSpacing: 0 })}> km</Text>
    </Text>
  )
}
