import { StyleSheet, View } from 'react-native'
import { useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { HABIT_COLORS, HABIT_ICONS, habitHex } from '@/features/habits/looks'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { Pressable } from '@/ui/pressable'
import { ScrollRow } from '@/ui/screen-kit'

type Props = { chosen: string; onChoose: (name: string) => void }

export function IconPicker({ chosen, onChoose }: Props) {
  const look = useNotebook()
  return (
    <ScrollRow chosen={HABIT_ICONS.findIndex(({ name }) => name === chosen)}>
      {HABIT_ICONS.map(({ name, emoji }) => {
        const on = name === chosen
        return (
          <Pressable
            key={name}
            role="button"
            aria-label={emoji}
            aria-selected={on}
            onPress={() => {
              tap()
              onChoose(name)
            }}
            style={[
              styles.tile,
              { borderColor: on ? look.amber : look.line },
              on && { backgroundColor: look.amberTint },
            ]}
          >
            <Text style={styles.emoji}>{emoji}</Text>
          </Pressable>
        )
      })}
    </ScrollRow>
  )
}

/** What a screen reader calls the colours whose names are older than their look. */
const SAID: Record<string, string> = { 'j-fitness': 'clay', 'j-journal': 'lilac', action: 'teal' }

export function ColorPicker({ chosen, onChoose }: Props) {
  const look = useNotebook()
  return (
    <View style={styles.colors}>
      {HABIT_COLORS.map(({ name }) => (
        <Pressable
          key={name}
          role="button"
          aria-label={SAID[name] ?? name}
          aria-selected={name === chosen}
          hitSlop={{ top: 6, bottom: 6, left: 3, right: 3 }}
          onPress={() => {
            tap()
            onChoose(name)
          }}
          style={styles.swatch}
        >
          <View style={[styles.color, { backgroundColor: habitHex(look, name) }]} />
          {name === chosen && <Icon name="checkmark" size={20} color={look.sheet} />}
        </Pressable>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  tile: { width: 46, height: 46, alignItems: 'center', justifyContent: 'center', borderWidth: 1.5, borderRadius: 14 },
  emoji: { fontSize: 22, lineHeight: 29, textAlign: 'center' },
  colors: { flexDirection: 'row', flexWrap: 'wrap', gap: 6 },
  swatch: { width: 34, height: 34, alignItems: 'center', justifyContent: 'center', borderRadius: 17 },
  color: { position: 'absolute', inset: 0, borderRadius: 17 },
})
