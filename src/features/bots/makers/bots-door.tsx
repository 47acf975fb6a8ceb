import { StyleSheet } from 'react-native'
import { useLoad } from '@/core/data/use-load'
import { Gliding } from '@/ui/motion-kit'
import { QuietButton } from '@/ui/notebook-kit'
import { go } from '@/ui/screen-kit'
import { loadBotChats } from '../chat/bot-chats-store'

/** Leads from one's chats to the page of bots, where the server has them: the rows above it ask the same. */
export function BotsDoor({ uid }: { uid: string }) {
  const { data } = useLoad(uid ? `bot-chats:${uid}` : null, loadBotChats, ['bot_chats', 'bot_messages'], 'bot-chats')
  if (data?.state !== 'ready') return null
  return (
    <Gliding style={styles.door}>
      <QuietButton label="Bots and Bot Maker" icon="hardware-chip-outline" onPress={() => go('/bots')} />
    </Gliding>
  )
}

const styles = StyleSheet.create({ door: { alignItems: 'flex-start', marginTop: 8, marginBottom: 12 } })
