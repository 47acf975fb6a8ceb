import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Icon, type IconName } from '@/ui/icon'
import { PressDim } from '@/ui/notebook/press-dim'
import { Soft } from '@/ui/screen-kit'

type Props = {
  icon: IconName
  title: string
  line: string
  /** What choosing it brings, or why it can't be chosen. */
  note?: string
  chosen: boolean
  /** It is being saved. */
  saving: boolean
  /** Something is being saved. */
  busy: boolean
  disabled?: boolean
  onPress: () => void
}

/** One of a few settings of a circle, each with a sentence. */
export function ChoiceRow({ icon, title, line, note, chosen, saving, busy, disabled = false, onPress }: Props) {
  const look = useNotebook()
  return (
    <PressDim
      scaleTo={0.98}
      shown={disabled ? 0.6 : 1}
      role="radio"
      aria-label={`${title}. ${[line, note].filter(Boolean).join(' ')}`}
      aria-checked={chosen}
      aria-disabled={disabled}
      disabled={disabled || busy}
      onPress={onPress}
      style={[
        styles.row,
        { borderColor: chosen ? look.amber : look.lineStrong, backgroundColor: chosen ? look.amberTint : undefined },
      ]}
    >
      <Icon name={icon} size={20} color={chosen ? look.amberText : look.inkSoft} />
      <View style={styles.words}>
        <Text style={face(look, 'semibold', 15, { lineHeight: 21 })}>{title}</Text>
        <Soft size={13.5} text={line} />
        {!!note && <Text style={face(look, 'medium', 13, { lineHeight: 18, marginTop: 4 })}>{note}</Text>}
      </View>
      <View style={styles.mark}>
        {saving ? (
          <ActivityIndicator size="small" color={look.inkSoft} />
        ) : (
          chosen && <Icon name="checkmark-circle" size={20} color={look.amberText} />
        )}
      </View>
    </PressDim>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, padding: 13, borderWidth: 1, borderRadius: 14 },
  words: { flex: 1 },
  mark: { width: 20, alignItems: 'center' },
})
