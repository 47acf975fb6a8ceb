import { StyleSheet, View } from 'react-native'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useFontScale } from '@/platform/text-size'
import { Icon } from '@/ui/icon'
import { Card } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { type Badge, badgeIcon } from './badges-store'

/** With less room a badge's name is cut. */
const NARROWEST = 150

/** One badge. `onToggle`: it can be shown on the person's profile. */
export function BadgeTile({ badge, onToggle }: { badge: Badge; onToggle?: () => void }) {
  const look = useNotebook()
  const { name, description, icon, rarity, featured } = badge
  return (
    <Card style={[styles.tile, { minWidth: NARROWEST * useFontScale() }]}>
      <View style={styles.top}>
        <View style={[styles.disc, { backgroundColor: look.raised }]}>
          <Icon name={badgeIcon(icon)} size={18} color={look.ink} />
        </View>
        <Text numberOfLines={1} style={[kicker(look), styles.rarity, rarity !== 'common' && { color: look.amberText }]}>
          {rarity}
        </Text>
      </View>
      <Text numberOfLines={1} style={face(look, 'bold', 15, { lineHeight: 21 })}>
        {name}
      </Text>
      <Text numberOfLines={3} style={face(look, 'regular', 13, { color: look.inkSoft, lineHeight: 18 })}>
        {description}
      </Text>
      {onToggle && (
        <Pressable
          role="switch"
          aria-label={`Show ${name} on profile`}
          aria-checked={featured}
          onPress={onToggle}
          style={({ pressed }) => [styles.switch, pressed && styles.pressed]}
        >
          <Icon
            name={featured ? 'checkmark-circle' : 'add-circle-outline'}
            size={16}
            color={featured ? look.green : look.amberText}
          />
          <Text
            aria-hidden
            style={face(look, 'semibold', 13, {
              flexShrink: 1,
              color: featured ? look.green : look.amberText,
              lineHeight: 18,
            })}
          >
            {featured ? 'On your profile' : 'Show on profile'}
          </Text>
        </Pressable>
      )}
    </Card>
  )
}

/** Badges two to a row, below each other where larger texts need the room. */
export function BadgeTiles({ badges, onToggle }: { badges: Badge[]; onToggle?: (badge: Badge) => void }) {
  return (
    <View style={styles.tiles}>
      {badges.map((badge) => (
        <BadgeTile
          key={badge.id}
          badge={badge}
          onToggle={onToggle && !badge.retired ? () => onToggle(badge) : undefined}
        />
      ))}
      {/* The last one alone stays as wide as the others. */}
      {badges.length % 2 === 1 && <View style={styles.room} />}
    </View>
  )
}

const styles = StyleSheet.create({
  tiles: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 10 },
  tile: { flexGrow: 1, flexShrink: 1, flexBasis: '45%', padding: 14, gap: 4, marginBottom: 10 },
  room: { flexGrow: 1, flexShrink: 1, flexBasis: '45%' },
  top: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: 8, marginBottom: 4 },
  disc: { width: 34, height: 34, borderRadius: 17, alignItems: 'center', justifyContent: 'center' },
  rarity: { flexShrink: 1 },
  // Level with the one beside it, however long the words above are.
  switch: {
    marginTop: 'auto',
    marginBottom: -8,
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 5,
    borderRadius: 8,
  },
  pressed: { opacity: 0.6 },
})
