import { StyleSheet } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useT } from '@/core/look/texts'
import { Icon } from '@/ui/icon'
import { PressableScale } from '@/ui/motion/press'
import { openQuickLog } from './quick-log-host'

/** Opens the quick log from any screen of the tabs. */
export function QuickLogButton() {
  const look = useNotebook()
  const tr = useT()
  return (
    <PressableScale
      aria-label={tr('quick.kicker')}
      hitSlop={6}
      onPress={openQuickLog}
      style={[styles.pill, { backgroundColor: look.sheet, borderColor: look.lineStrong }]}
    >
      <Icon name="add" size={16} color={look.ink} />
      <Text style={face(look, 'semibold', 13, { lineHeight: 17 })}>{tr('quick.button')}</Text>
    </PressableScale>
  )
}

const styles = StyleSheet.create({
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 4,
    paddingHorizontal: 12,
    paddingVertical: 7,
    borderWidth: 1,
    borderRadius: 999,
  },
})
