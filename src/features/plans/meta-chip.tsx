import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Icon, type IconName } from '@/ui/icon'

/** One fact about a plan in a small pill. */
export function MetaChip({ icon, text }: { icon?: IconName; text: string }) {
  const look = useNotebook()
  return (
    <View style={[styles.pill, { backgroundColor: look.raised }]}>
      {icon && <Icon name={icon} size={13} color={look.inkSoft} />}
      <Text numberOfLines={1} style={face(look, 'medium', 12, { ...styles.text, color: look.inkSoft })}>
        {text}
      </Text>
    </View>
  )
}

const styles = StyleSheet.create({
  pill: {
    maxWidth: '100%',
    flexDirection: 'row',
    alignItems: 'center',
    gap: 5,
    paddingHorizontal: 9,
    paddingVertical: 4,
    borderRadius: 999,
  },
  text: { flexShrink: 1, lineHeight: 16 },
})
