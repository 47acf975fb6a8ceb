import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { Tag } from '@/ui/notebook/tag'
import { BackButton } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { goBack } from '@/ui/screen/navigation'

type Props = {
  title: string
  /** Beside the title: what it is, where it is no person. */
  tag?: string
  picture: ReactNode
  /** Below the title; nothing where there is nothing to say. */
  status: string
  tone?: 'typing' | 'online'
  isMuted?: boolean
  /** A circle's title leads to its members. */
  onTitle?: () => void
  /** `HeaderAction`s. */
  children: ReactNode
}

/** A chat that a notice has opened has nothing before it. */
const toChats = () => goBack('/messages')

/** Who one talks to, and what can be opened about the chat. */
export function ChatHeader({ title, tag, picture, status, tone, isMuted = false, onTitle, children }: Props) {
  const look = useNotebook()
  const { top } = useSafeAreaInsets()
  const ink = tone === 'typing' ? look.amberText : tone === 'online' ? look.green : look.inkSoft
  const words = (
    <>
      {picture}
      <View style={styles.words}>
        <View style={styles.line}>
          <Text
            role="heading"
            aria-level={1}
            numberOfLines={1}
            style={face(look, 'bold', 17, { flexShrink: 1, letterSpacing: -0.2, lineHeight: 22 })}
          >
            {title}
          </Text>
          {tag && <Tag text={tag} />}
          {isMuted && <Icon name="notifications-off-outline" size={14} color={look.inkFaint} />}
        </View>
        {status !== '' && (
          <View style={styles.line}>
            {tone === 'online' && <View style={[styles.dot, { backgroundColor: look.green }]} />}
            <Text numberOfLines={1} style={face(look, 'medium', 12, { flexShrink: 1, color: ink, lineHeight: 17 })}>
              {status}
            </Text>
          </View>
        )}
      </View>
    </>
  )
  return (
    <View style={[styles.row, { backgroundColor: look.sheet, borderColor: look.line, paddingTop: top + 8 }]}>
      <BackButton onPress={toChats} />
      {onTitle ? (
        <Pressable
          role="button"
          aria-label={[title, 'members', status].filter(Boolean).join(', ')}
          onPress={() => {
            tap()
            onTitle()
          }}
          style={({ pressed }) => [styles.title, pressed && styles.pressed]}
        >
          {words}
        </Pressable>
      ) : (
        <View style={styles.title}>{words}</View>
      )}
      {children}
    </View>
  )
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    paddingHorizontal: 12,
    paddingBottom: 8,
    borderBottomWidth: 1,
  },
  title: { flex: 1, minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: 8 },
  words: { flex: 1 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  dot: { width: 7, height: 7, borderRadius: 4 },
  pressed: { opacity: 0.6 },
})
