import { ActivityIndicator, StyleSheet } from 'react-native'
import { useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { tap } from '@/ui/haptics'
import { Pressable } from '@/ui/pressable'

type Props = { label: string; onPress: () => void; disabled?: boolean; loading?: boolean; faint?: boolean }

export function Outlined({ label, onPress, disabled = false, loading = false, faint = false }: Props) {
  const look = useNotebook()
  return (
    <Pressable
      role="button"
      aria-label={label}
      aria-busy={loading}
      aria-disabled={disabled}
      disabled={disabled}
      onPress={() => {
        tap()
        onPress()
      }}
      style={({ pressed }) => [
        styles.button,
        { backgroundColor: look.sheet, borderColor: look.lineStrong },
        pressed && styles.pressed,
      ]}
    >
      <Text style={[styles.label, { color: faint ? look.inkFaint : look.ink }, loading && styles.hidden]}>{label}</Text>
      {loading && <ActivityIndicator size="small" color={look.inkSoft} style={StyleSheet.absoluteFill} />}
    </Pressable>
  )
}

const styles = StyleSheet.create({
  button: {
    minHeight: 48,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 16,
    paddingVertical: 12,
    borderWidth: 1,
    borderRadius: 12,
  },
  pressed: { opacity: 0.65 },
  label: { fontSize: 15, lineHeight: 20, fontWeight: '600', textAlign: 'center' },
  hidden: { opacity: 0 },
})
