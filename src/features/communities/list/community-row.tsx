import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Icon } from '@/ui/icon'
import { PressableScale } from '@/ui/motion/press'
import { Card } from '@/ui/notebook-kit'
import { opening } from '@/ui/screen/open-path'
import { Tag } from '@/ui/theme-kit'
import type { Community } from '../types'

type Props = { community: Community; isActive: boolean; isUnread?: boolean; isJoined?: boolean }

/** One community of a list. */
export function CommunityRow({ community, isActive, isUnread = false, isJoined = false }: Props) {
  const look = useNotebook()
  const isSupport = community.kind === 'support'
  return (
    <PressableScale scaleTo={0.985} role="link" onPress={opening(`/community/${community.slug}`)}>
      <Card style={styles.card}>
        <View style={[styles.badge, { backgroundColor: isSupport || look.isNight ? look.raised : look.amberTint }]}>
          <Icon name={isSupport ? 'heart-outline' : 'chatbubbles-outline'} size={20} color={look.ink} />
        </View>
        <View style={styles.words}>
          <View style={styles.line}>
            <Text
              numberOfLines={2}
              style={face(look, isUnread ? 'bold' : 'semibold', 16, { flexShrink: 1, lineHeight: 22 })}
            >
              {community.name}
            </Text>
            {community.archived_at && <Tag label="Resting" />}
          </View>
          {community.about !== '' && (
            <Text numberOfLines={2} style={face(look, 'regular', 13.5, { color: look.inkSoft, lineHeight: 19 })}>
              {community.about}
            </Text>
          )}
          {(isSupport || isActive || isJoined) && (
            <View style={styles.tags}>
              {isSupport && <Tag icon="heart-outline" label="Peer support" />}
              {isActive && <Tag tone="warm" label="Active this week" />}
              {isJoined && <Tag icon="checkmark" label="Joined" />}
            </View>
          )}
        </View>
        {isUnread ? (
          <View role="img" aria-label="Something new" style={[styles.dot, { backgroundColor: look.amber }]} />
        ) : (
          <Icon name="chevron-forward" size={18} color={look.inkFaint} />
        )}
      </Card>
    </PressableScale>
  )
}

const styles = StyleSheet.create({
  card: { flexDirection: 'row', alignItems: 'center', gap: 12, marginBottom: 10 },
  badge: { width: 42, height: 42, borderRadius: 21, alignItems: 'center', justifyContent: 'center' },
  words: { flex: 1, gap: 2 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  tags: { flexDirection: 'row', flexWrap: 'wrap', gap: 6, marginTop: 5 },
  dot: { width: 10, height: 10, borderRadius: 5, marginRight: 4 },
})
