import { useNavigation } from 'expo-router'
import { StyleSheet, View } from 'react-native'
import { chatPath } from '@/core/chat-path'
import { useLoad } from '@/core/data/use-load'
import { useUserId } from '@/core/session/session'
import { HeaderAction } from '@/ui/notebook-kit'
import { go, goBack } from '@/ui/screen-kit'
import { UnreadBadge } from '../chat/unread-badge'
import { loadCircleCounts } from '../chat/unread-store'
import { isMuted } from '../circle-mutes'
import type { Circle } from './circle-store'

/** Opens the circle's chat. Who came from there goes back, or the two would lie above each other again and again. */
export function useOpenChat({ id, name }: Pick<Circle, 'id' | 'name'>): () => void {
  const navigation = useNavigation()
  return () => {
    const below = navigation.getState()?.routes.at(-2)
    const isBelow = below?.name === 'chat/[id]' && (below.params as { id?: string }).id === id
    if (isBelow) goBack()
    else go(chatPath({ kind: 'circle', id, title: name }))
  }
}

/** Leads to the circle's chat, and tells how much is new there. `alone` in the header, it has room for its name. */
export function ChatAction({ circle, alone }: { circle: Circle; alone: boolean }) {
  const uid = useUserId()
  const openChat = useOpenChat(circle)
  const load = async () => {
    const counts = await loadCircleCounts(uid, [circle.id])
    if (!counts) throw new Error('The unread messages were not counted')
    return { counts: counts.get(circle.id) }
  }
  const counts = useLoad(`circle-unread:${uid}:${circle.id}`, load, ['circle_messages', 'circle_channel_reads']).data
    ?.counts
  return (
    <View>
      <HeaderAction icon="chatbubble-outline" label="Chat" showLabel={alone} onPress={openChat} />
      <UnreadBadge
        small
        count={counts?.unread ?? 0}
        mentions={counts?.mentions ?? 0}
        muted={isMuted(circle.mutedUntil)}
        style={styles.badge}
      />
    </View>
  )
}

const styles = StyleSheet.create({ badge: { position: 'absolute', top: -8, right: -8, pointerEvents: 'none' } })
