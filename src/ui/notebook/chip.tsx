import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { partsWithin, within } from '@/core/cut-text'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Avatar } from '@/ui/avatar'
import type { Once } from '@/ui/double-taps'
import { select } from '@/ui/haptics'
import { Icon, type IconName } from '@/ui/icon'
import { PressDim } from './press-dim'
import { SavingWord } from './saving-word'

const REGULAR = { paddingHorizontal: 12, paddingVertical: 8, text: 13, line: 17, reach: 5 }
const SMALL = { paddingHorizontal: 10, paddingVertical: 6, text: 12, line: 16, reach: 7 }

const INITIAL = 23

/** So much closer, the bold letters of a chosen chip take no more room: none beside it moves into another row. */
const CLOSER = -1 / 130

type Props = Once & {
  label: string
  /** For a screen reader, where the label alone doesn't say enough. */
  spoken?: string
  selected?: boolean
  /** Without it the chip is a label. */
  onPress?: () => void
  icon?: IconName
  /** Stands for somebody of this name: begins with their initial. */
  person?: string
  /** How many there are of what it chooses, in lighter type. */
  count?: number
  /** Ends in the arrow of what opens a choice. */
  opens?: boolean
  /** Ends in the cross of what a press takes away. */
  removes?: boolean
  small?: boolean
  /** Cuts a long label instead of wrapping it. */
  oneLine?: boolean
  disabled?: boolean
  /** Reads "Saving" for as long. */
  saving?: boolean
  style?: StyleProp<ViewStyle>
}

/** A pill for choosing among options. */
export function Chip({
  label,
  spoken,
  selected = false,
  onPress,
  icon,
  person,
  count,
  opens = false,
  removes = false,
  small,
  oneLine,
  disabled = false,
  saving = false,
  style,
  once,
}: Props) {
  const look = useNotebook()
  const { text, line, reach, ...padding } = small ? SMALL : REGULAR
  const ink = selected ? look.page : look.ink
  const pill = [
    styles.pill,
    padding,
    selected
      ? { backgroundColor: look.ink, borderColor: look.ink }
      : { backgroundColor: look.sheet, borderColor: look.lineStrong },
    style,
  ]
  const words = face(look, selected ? 'bold' : 'semibold', text, {
    ...styles.label,
    color: ink,
    lineHeight: line,
    letterSpacing: selected ? text * CLOSER : 0,
  })
  const content = (
    <>
      {icon && <Icon name={icon} size={text} color={ink} style={saving && styles.hidden} />}
      {person && <Avatar name={person} size={INITIAL} style={styles.person} />}
      <Text numberOfLines={oneLine ? 1 : undefined} style={[words, saving && styles.hidden]}>
        {count === undefined ? partsWithin(label) : within(label)}
        {count !== undefined && <Text style={face(look, 'regular', text, { color: ink })}> {count}</Text>}
      </Text>
      {(opens || removes) && (
        <Icon name={removes ? 'close' : 'chevron-down'} size={text} color={ink} style={saving && styles.hidden} />
      )}
      {saving && <SavingWord style={words} />}
    </>
  )

  if (!onPress) {
    return (
      <View accessible accessibilityRole="text" aria-selected={selected} style={pill}>
        {content}
      </View>
    )
  }
  return (
    <PressDim
      scaleTo={0.95}
      shown={disabled ? 0.5 : 1}
      hitSlop={{ top: reach, bottom: reach, left: 4, right: 4 }}
      role="button"
      aria-label={saving ? 'Saving' : spoken}
      aria-busy={saving}
      aria-selected={selected}
      aria-disabled={disabled}
      disabled={disabled}
      once={once}
      onPress={() => {
        select()
        onPress()
      }}
      style={pill}
    >
      {content}
    </PressDim>
  )
}

const styles = StyleSheet.create({
  pill: { maxWidth: '100%', flexDirection: 'row', alignItems: 'center', gap: 5, borderWidth: 1, borderRadius: 999 },
  label: { flexShrink: 1 },
  // As far from the rim as above and below: the chip stays as high as the others.
  person: { marginVertical: -3, marginLeft: -7, marginRight: 2 },
  hidden: { opacity: 0 },
})
