import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { PressableScale } from '@/ui/motion/press'
import { Cover } from '../cover'
import type { Niche } from '../shelf-names'
import type { CatalogueHit } from './catalogue-rules'

type Props = { hit: CatalogueHit; niche: Niche; onPress: () => void }

/** Something that a catalogue found, low enough to be read above a phone's keyboard. */
export function HitLine({ hit: { title, year, coverUrl }, niche, onPress }: Props) {
  const look = useNotebook()
  return (
    <PressableScale
      aria-label={[title, year].filter((part) => part !== null).join(', ')}
      onPress={onPress}
      style={styles.line}
    >
      <Cover url={coverUrl} niche={niche} width={36} height={52} radius={6} />
      <View style={styles.words}>
        <Text numberOfLines={2} style={face(look, 'semibold', 13, { lineHeight: 17 })}>
          {title}
        </Text>
        {year !== null && (
          <Text style={face(look, 'medium', 11.5, { color: look.inkSoft, lineHeight: 15 })}>{`${year}`}</Text>
        )}
      </View>
    </PressableScale>
  )
}

const styles = StyleSheet.create({
  line: { flexDirection: 'row', alignItems: 'center', gap: 10, width: 184, minHeight: 52 },
  words: { flex: 1, gap: 1 },
})
