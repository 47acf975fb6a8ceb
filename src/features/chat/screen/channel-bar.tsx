import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { UnreadBadge } from '@/features/circles/chat/unread-badge'
import { select, tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { PressDim } from '@/ui/notebook/press-dim'
import { ScrollRow } from '@/ui/screen-kit'
import type { Channel } from '../thread/opening'

type Props = {
  channels: readonly Channel[]
  current: Channel | null
  isMuted: boolean
  onChoose: (id: string) => void
  onAdd: () => void
}

/** A circle's channels, with what is new in each. */
export function ChannelBar({ channels, current, isMuted, onChoose, onAdd }: Props) {
  const look = useNotebook()
  const place = channels.findIndex(({ id }) => id === current?.id)
  return (
    <View style={[styles.bar, { backgroundColor: look.page, borderColor: look.line }]}>
      <ScrollRow label="Channels" edge={0} gap={6} chosen={place}>
        <View style={styles.edge} />
        {channels.map((channel) => (
          <ChannelChip
            key={channel.id}
            channel={channel}
            isCurrent={channel === current}
            isMuted={isMuted}
            onPress={() => onChoose(channel.id)}
          />
        ))}
        <PressDim
          scaleTo={0.92}
          role="button"
          aria-label="New channel"
          hitSlop={6}
          onPress={() => {
            tap()
            onAdd()
          }}
          style={[styles.add, { borderColor: look.lineStrong }]}
        >
          <Icon name="add" size={18} color={look.inkSoft} />
        </PressDim>
        <View style={styles.edge} />
      </ScrollRow>
      {!!current?.topic && (
        <Text numberOfLines={1} style={face(look, 'regular', 12.5, { ...styles.topic, color: look.inkSoft })}>
          {current.topic}
        </Text>
      )}
    </View>
  )
}

type ChipProps = { channel: Channel; isCurrent: boolean; isMuted: boolean; onPress: () => void }

function ChannelChip({ channel: { name, unread, mentions }, isCurrent, isMuted, onPress }: ChipProps) {
  const look = useNotebook()
  const isNew = !isCurrent && unread > 0
  return (
    <PressDim
      scaleTo={0.95}
      role="button"
      aria-selected={isCurrent}
      hitSlop={{ top: 6, bottom: 6 }}
      onPress={() => {
        if (isCurrent) return
        select()
        onPress()
      }}
      style={[styles.chip, { backgroundColor: isCurrent ? look.ink : 'transparent' }]}
    >
      <Text
        style={face(look, isNew ? 'bold' : 'semibold', 13.5, {
          color: isCurrent ? look.page : isNew ? look.ink : look.inkSoft,
          lineHeight: 18,
        })}
      >
        {`#${name}`}
      </Text>
      {!isCurrent && <UnreadBadge small count={unread} mentions={mentions} muted={isMuted} />}
    </PressDim>
  )
}

const styles = StyleSheet.create({
  bar: { borderBottomWidth: 1, paddingVertical: 3 },
  edge: { width: 6 },
  chip: {
    minHeight: 32,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    paddingHorizontal: 11,
    borderRadius: 16,
  },
  add: { width: 32, height: 32, alignItems: 'center', justifyContent: 'center', borderWidth: 1, borderRadius: 16 },
  topic: { paddingHorizontal: 18, paddingBottom: 5, lineHeight: 17 },
})
