import { useState } from 'react'
import { Modal, StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { QuietButton } from '@/ui/notebook/quiet-button'
import { Pressable } from '@/ui/pressable'
import { ErrorLine } from '@/ui/screen/words'
import { deletePage } from './page-actions'
import type { PageEditor, PageState } from './page-editor'

type Props = { page: PageEditor; state: PageState; onLeave: () => void }

/** A page that was never saved is only left: its draft stays. */
export function DeletePage({ page, state, onLeave }: Props) {
  const look = useNotebook()
  const [asking, setAsking] = useState(false)
  const close = () => setAsking(false)
  const [deleting, setDeleting] = useState(false)
  const remove = async () => {
    close()
    setDeleting(true)
    if (await deletePage(page)) onLeave()
    setDeleting(false)
  }
  return (
    <View style={styles.section}>
      <Pressable
        role="button"
        hitSlop={6}
        disabled={deleting}
        aria-busy={deleting}
        onPress={() => {
          tap()
          if (state.entryId) setAsking(true)
          else onLeave()
        }}
        style={({ pressed }) => [styles.button, (pressed || deleting) && styles.pressed]}
      >
        <Icon name="trash-outline" size={17} color={look.danger} />
        <Text style={face(look, 'semibold', 14.5, { color: look.danger })}>Delete page</Text>
      </Pressable>
      <ErrorLine text={state.deleteFailed ? "That didn't delete. Your page is still here. Try again." : null} />
      <Modal transparent visible={asking} animationType="fade" onRequestClose={close} statusBarTranslucent>
        <Pressable aria-label="Cancel" onPress={close} style={[styles.backdrop, { backgroundColor: look.scrim }]}>
          <Pressable
            role="dialog"
            aria-label="Delete this page?"
            style={[styles.dialog, look.shadow, { backgroundColor: look.sheet, borderColor: look.line }]}
          >
            <Text role="heading" aria-level={2} style={face(look, 'bold', 19, { lineHeight: 25 })}>
              Delete this page?
            </Text>
            <Text style={face(look, 'regular', 15, { color: look.inkSoft, lineHeight: 21 })}>
              This can't be undone.
            </Text>
            <View style={styles.buttons}>
              <QuietButton label="Cancel" onPress={close} style={styles.half} />
              <QuietButton label="Delete" tone="danger" onPress={remove} style={styles.half} />
            </View>
          </Pressable>
        </Pressable>
      </Modal>
    </View>
  )
}

const styles = StyleSheet.create({
  section: { alignItems: 'center', marginTop: 14 },
  button: { flexDirection: 'row', alignItems: 'center', gap: 8, minHeight: 44, paddingHorizontal: 14 },
  pressed: { opacity: 0.6 },
  backdrop: { flex: 1, alignItems: 'center', justifyContent: 'center', padding: 24 },
  dialog: { width: '100%', maxWidth: 340, borderWidth: 1, borderRadius: 20, padding: 20, gap: 8 },
  buttons: { flexDirection: 'row', gap: 10, marginTop: 12 },
  half: { flex: 1 },
})
