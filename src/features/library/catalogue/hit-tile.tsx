import { ActivityIndicator, type DimensionValue, StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Icon } from '@/ui/icon'
import { CoverTile } from '../cover-tile'
import type { Niche } from '../shelf-names'
import type { CatalogueHit } from './catalogue-rules'

type Props = {
  hit: CatalogueHit
  niche: Niche
  /** Below its title. */
  line: string
  width: DimensionValue
  onPress: () => void
  isShelved?: boolean
  busy?: boolean
}

/** Something that a catalogue found. */
export function HitTile({ hit, niche, line, width, onPress, isShelved = false, busy = false }: Props) {
  const look = useNotebook()
  return (
    <CoverTile
      title={hit.title}
      url={hit.coverUrl}
      niche={niche}
      line={line}
      width={width}
      hint={isShelved ? 'On your shelves already. Opens its page' : undefined}
      busy={busy}
      onPress={onPress}
    >
      {isShelved && (
        <View style={[styles.badge, { backgroundColor: look.sheet }]}>
          <Icon name="checkmark" size={12} color={look.green} />
          <Text style={face(look, 'semibold', 11, { color: look.green, lineHeight: 14 })}>Shelved</Text>
        </View>
      )}
      {busy && (
        <View style={styles.veil}>
          <ActivityIndicator color="#FFFFFF" />
        </View>
      )}
    </CoverTile>
  )
}

const styles = StyleSheet.create({
  badge: {
    position: 'absolute',
    left: 6,
    bottom: 6,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 3,
    paddingHorizontal: 7,
    paddingVertical: 3,
    borderRadius: 999,
  },
  veil: {
    ...StyleSheet.absoluteFill,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 10,
    backgroundColor: 'rgba(0,0,0,0.55)',
  },
})
