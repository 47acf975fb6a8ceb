import { StyleSheet, View } from 'react-native'
import { Text } from '@/core/look/text'
import { useTheme } from '@/core/look/theme'
import { tap } from '@/ui/haptics'
import { Icon, type IconName } from '@/ui/icon'
import { PressableScale } from '@/ui/motion/press'

type ChipProps = { label: string; active?: boolean; onPress: () => void; icon?: IconName }

export function Chip({ label, active = false, onPress, icon }: ChipProps) {
  const palette = useTheme()
  const ink = active ? palette.bg : palette.ink
  return (
    <PressableScale
      scaleTo={0.95}
      role="button"
      aria-selected={active}
      hitSlop={{ top: 6, bottom: 6 }}
      onPress={() => {
        tap()
        onPress()
      }}
      style={[
        styles.chip,
        active
          ? { backgroundColor: palette.ink, borderColor: palette.ink }
          : { backgroundColor: palette.card, borderColor: palette.borderStrong },
      ]}
    >
      {icon && <Icon name={icon} size={13} color={ink} />}
      <Text style={[styles.chipText, { color: ink, fontWeight: active ? '700' : '600' }]}>{label}</Text>
    </PressableScale>
  )
}

type TagProps = { label: string; icon?: IconName; tone?: 'plain' | 'warm' | 'danger' }

/** Says what something is; it can't be pressed. */
export function Tag({ label, icon, tone = 'plain' }: TagProps) {
  const palette = useTheme()
  const ink = tone === 'warm' ? palette.actionSoftInk : tone === 'danger' ? palette.danger : palette.inkMid
  return (
    <View
      style={[
        styles.tag,
        { backgroundColor: tone === 'warm' ? palette.actionSoft : palette.cardSunken },
        tone === 'danger' && [styles.edged, { borderColor: palette.danger }],
      ]}
    >
      {icon && <Icon name={icon} size={11} color={ink} />}
      <Text style={[styles.tagText, { color: ink }]}>{label}</Text>
    </View>
  )
}

const styles = StyleSheet.create({
  chip: {
    maxWidth: '100%',
    flexDirection: 'row',
    alignItems: 'center',
    gap: 5,
    paddingHorizontal: 12,
    paddingVertical: 7,
    borderWidth: 1,
    borderRadius: 999,
  },
  chipText: { flexShrink: 1, fontSize: 13, lineHeight: 17 },
  tag: {
    maxWidth: '100%',
    alignSelf: 'flex-start',
    flexDirection: 'row',
    alignItems: 'center',
    gap: 4,
    paddingHorizontal: 8,
    paddingVertical: 2,
    borderRadius: 999,
  },
  // The border takes its room from the padding: tags in a row are of one height.
  edged: { borderWidth: 1, paddingHorizontal: 7, paddingVertical: 1 },
  tagText: { flexShrink: 1, fontSize: 11.5, lineHeight: 16, fontWeight: '600' },
})
