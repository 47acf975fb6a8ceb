import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Icon, type IconName } from '@/ui/icon'
import { PressDim } from '@/ui/notebook/press-dim'
import { SearchField } from '@/ui/screen-kit'
import type { ChatSearch } from './use-chat-search'

/** Stands below the chat's header while one looks for words. */
export function SearchBar({ search }: { search: ChatSearch }) {
  const look = useNotebook()
  const { text, found, at } = search
  return (
    <View style={[styles.bar, { borderColor: look.line }]}>
      <SearchField
        small
        autoFocus
        value={text}
        onChangeText={search.write}
        placeholder="Search messages…"
        style={styles.field}
      />
      {text.trim() !== '' && (
        <>
          <Text aria-live="polite" style={[face(look, 'medium', 13), { color: look.inkSoft }]}>
            {found > 0 ? `${at}/${found}` : '0 matches'}
          </Text>
          <Arrow icon="chevron-up" label="Previous match" off={found === 0} onPress={() => search.step(-1)} />
          <Arrow icon="chevron-down" label="Next match" off={found === 0} onPress={() => search.step(1)} />
        </>
      )}
      <Arrow icon="close" label="Close search" onPress={search.toggle} />
    </View>
  )
}

type ArrowProps = { icon: IconName; label: string; off?: boolean; onPress: () => void }

function Arrow({ icon, label, off = false, onPress }: ArrowProps) {
  const look = useNotebook()
  return (
    <PressDim
      scaleTo={0.92}
      role="button"
      aria-label={label}
      aria-disabled={off}
      disabled={off}
      hitSlop={{ top: 4, bottom: 4 }}
      onPress={onPress}
      style={[styles.arrow, off && styles.off]}
    >
      <Icon name={icon} size={20} color={look.ink} />
    </PressDim>
  )
}

const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 4,
    paddingHorizontal: 12,
    paddingVertical: 6,
    borderBottomWidth: 1,
  },
  field: { flex: 1, marginRight: 4 },
  arrow: { width: 36, height: 36, alignItems: 'center', justifyContent: 'center' },
  off: { opacity: 0.35 },
})
