import { useEffect } from 'react'
import { StyleSheet, View } from 'react-native'
import { signChatMedia } from '@/core/files/chat-media'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Icon } from '@/ui/icon'
import { Pressable } from '@/ui/pressable'
import type { ChatMessage } from '../thread/chat-message'
import { toggleVoice, useIsPlaying } from './voice'

const HEIGHT = 26
/** The same for every voice: nobody has measured them. */
const BARS = [0.35, 0.6, 0.85, 0.5, 1, 0.7, 0.45, 0.8, 0.55, 0.9, 0.4, 0.65, 0.3]

export function VoiceNote({ message }: { message: ChatMessage }) {
  const look = useNotebook()
  const isPlaying = useIsPlaying(message.id)
  const { mediaUrl, file } = message
  // A browser only plays in the moment of a press, so the address is there by then.
  useEffect(() => {
    if (!file) void signChatMedia(mediaUrl)
  }, [file, mediaUrl])
  return (
    <Pressable
      role="button"
      aria-label={isPlaying ? 'Pause the voice note' : 'Play the voice note'}
      onPress={() => toggleVoice(message)}
      // A press that is held opens the message's menu instead.
      onLongPress={() => {}}
      delayLongPress={300}
      style={styles.voice}
    >
      <View style={[styles.play, { backgroundColor: look.ink }]}>
        <Icon name={isPlaying ? 'pause' : 'play'} size={18} color={look.sheet} style={!isPlaying && styles.middle} />
      </View>
      <View style={[styles.bars, { opacity: isPlaying ? 0.95 : 0.45 }]}>
        {BARS.map((part) => (
          <View key={part} style={[styles.bar, { height: HEIGHT * part, backgroundColor: look.ink }]} />
        ))}
      </View>
      <Text style={face(look, 'regular', 12, { ...styles.word, color: look.inkSoft })}>
        {isPlaying ? 'playing' : 'voice'}
      </Text>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  voice: { flexDirection: 'row', alignItems: 'center', gap: 10, minHeight: 44 },
  play: { width: 36, height: 36, borderRadius: 18, alignItems: 'center', justifyContent: 'center' },
  // The triangle's weight lies on its left.
  middle: { marginLeft: 2 },
  bars: { flexDirection: 'row', alignItems: 'center', gap: 3, height: HEIGHT },
  bar: { width: 3, borderRadius: 2 },
  word: { minWidth: 46, lineHeight: 16 },
})
