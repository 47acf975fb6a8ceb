import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Icon } from '@/ui/icon'
import { Pressable } from '@/ui/pressable'

type Props = {
  title: string
  children?: ReactNode
  /** Adds a close button. The caller remembers that the note was dismissed. */
  onDismiss?: () => void
}

export function Note({ title, children, onDismiss }: Props) {
  const look = useNotebook()
  return (
    <View style={[styles.card, { backgroundColor: look.raised, borderColor: look.line }]}>
      <Icon name="information-circle-outline" size={17} color={look.inkSoft} style={styles.glyph} />
      <View style={styles.words}>
        <Text style={face(look, 'semibold', 14, { lineHeight: 19 })}>{title}</Text>
        {children}
      </View>
      {onDismiss && (
        <Pressable
          role="button"
          aria-label="Don't show this again"
          hitSlop={14}
          onPress={onDismiss}
          style={({ pressed }) => [styles.close, pressed && styles.pressed]}
        >
          <Icon name="close" size={16} color={look.inkFaint} />
        </Pressable>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  card: { flexDirection: 'row', gap: 10, borderWidth: 1, borderRadius: 18, padding: 16, marginBottom: 10 },
  glyph: { marginTop: 1 },
  words: { flex: 1, gap: 4 },
  close: { alignSelf: 'flex-start', marginTop: 1 },
  pressed: { opacity: 0.6 },
})
