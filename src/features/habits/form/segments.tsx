import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { tap } from '@/ui/haptics'
import { Pressable } from '@/ui/pressable'

type Props<Key extends string> = {
  options: { key: Key; label: string }[]
  chosen: Key
  onChoose: (key: Key) => void
}

/** A few choices side by side, of which one always holds. */
export function Segments<Key extends string>({ options, chosen, onChoose }: Props<Key>) {
  const look = useNotebook()
  return (
    <View style={[styles.track, { backgroundColor: look.raised }]}>
      {options.map(({ key, label }) => {
        const on = key === chosen
        return (
          <Pressable
            key={key}
            role="button"
            aria-selected={on}
            hitSlop={{ top: 4, bottom: 4 }}
            onPress={() => {
              tap()
              onChoose(key)
            }}
            style={[styles.segment, on && { backgroundColor: look.ink }]}
          >
            <Text
              style={face(look, on ? 'bold' : 'semibold', 13.5, {
                ...styles.label,
                color: on ? look.page : look.inkSoft,
              })}
            >
              {label}
            </Text>
          </Pressable>
        )
      })}
    </View>
  )
}

const styles = StyleSheet.create({
  track: { flexDirection: 'row', gap: 3, padding: 3, borderRadius: 12 },
  segment: {
    flex: 1,
    minHeight: 36,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 6,
    paddingVertical: 7,
    borderRadius: 9,
  },
  label: { lineHeight: 18, textAlign: 'center' },
})
