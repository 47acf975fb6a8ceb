import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Icon } from '@/ui/icon'
import { Pressable } from '@/ui/pressable'
import type { FriendPage } from '../friend-rules'

type Props = { page: FriendPage; faint?: boolean; onPress: () => void }

/** Somebody of the book by their name. */
export function FriendRow({ page, faint = false, onPress }: Props) {
  const look = useNotebook()
  const line = page.in_memory ? 'In memory' : page.nickname
  const color = faint ? look.inkSoft : look.ink
  return (
    <Pressable
      role="button"
      onPress={onPress}
      style={({ pressed }) => [styles.row, { borderBottomColor: look.line }, pressed && { opacity: 0.7 }]}
    >
      <View style={[styles.initial, { backgroundColor: look.raised }]}>
        <Text allowFontScaling={false} style={face(look, 'bold', 15, { lineHeight: 20, color: look.inkSoft })}>
          {[...page.name.trim()][0]?.toUpperCase()}
        </Text>
      </View>
      <View style={styles.words}>
        <Text numberOfLines={1} style={face(look, 'semibold', 15.5, { lineHeight: 21, color })}>
          {page.name}
        </Text>
        {!!line && (
          <Text numberOfLines={1} style={face(look, 'regular', 13, { lineHeight: 18, color: look.inkSoft })}>
            {line}
          </Text>
        )}
      </View>
      <Icon name="chevron-forward" size={16} color={look.inkSoft} />
    </Pressable>
  )
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 56,
    paddingVertical: 8,
    borderBottomWidth: StyleSheet.hairlineWidth,
  },
  initial: { width: 36, height: 36, borderRadius: 18, alignItems: 'center', justifyContent: 'center' },
  words: { flex: 1 },
})
