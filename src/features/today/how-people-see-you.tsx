import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { store } from '@/platform/store'
import { Icon } from '@/ui/icon'
import { Card } from '@/ui/notebook/card'
import { QuietButton } from '@/ui/notebook/quiet-button'
import { Pressable } from '@/ui/pressable'
import { go } from '@/ui/screen/navigation'

const key = (uid: string) => `wendlow:today:how-people-see-you:${uid}`

/** Tells older accounts, once, that they may choose how they are seen. */
export function HowPeopleSeeYou({ uid }: { uid: string }) {
  const look = useNotebook()
  const [open, setOpen] = useState(false)
  useEffect(() => {
    let live = true
    store.get(key(uid)).then(
      (answered) => live && setOpen(answered === null),
      () => {},
    )
    return () => {
      live = false
    }
  }, [uid])

  const close = () => {
    setOpen(false)
    store.set(key(uid), '1').catch(() => {})
  }
  if (!open) return null
  return (
    <Card>
      <View style={styles.head}>
        <Text style={face(look, 'bold', 16, { flex: 1, lineHeight: 21 })}>You can change how people see you</Text>
        <Pressable role="button" aria-label="Close" hitSlop={14} onPress={close}>
          <Icon name="close" size={18} color={look.inkFaint} />
        </Pressable>
      </View>
      <Text style={face(look, 'regular', 14, { ...styles.text, color: look.inkSoft })}>
        Pick a pen name, a mark instead of a photo, and who sees your profile.
      </Text>
      <QuietButton
        label="Open Settings"
        onPress={() => {
          close()
          go('/settings')
        }}
        style={styles.button}
      />
    </Card>
  )
}

const styles = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'flex-start', gap: 12 },
  text: { marginTop: 4, lineHeight: 20 },
  button: { alignSelf: 'flex-start', marginTop: 12 },
})
