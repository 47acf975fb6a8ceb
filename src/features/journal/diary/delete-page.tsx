import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { Pressable } from '@/ui/pressable'
import { Dialog, ErrorLine } from '@/ui/screen-kit'
import { deletePage } from './page-actions'
import type { PageEditor } from './page-editor'
import type { PageState } from './page-state'

type Props = {
  page: PageEditor
  state: PageState
  /** The page is gone, or was never there. */
  onLeave: () => void
}

/** A page that was never saved is only left: its draft stays. */
export function DeletePage({ page, state, onLeave }: Props) {
  const look = useNotebook()
  const [asking, setAsking] = useState(false)
  const [deleting, setDeleting] = useState(false)
  const { emptied } = state
  const close = () => {
    setAsking(false)
    page.show({ emptied: false })
  }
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
          if (state.entryId || state.queued) setAsking(true)
          else onLeave()
        }}
        style={({ pressed }) => [styles.button, (pressed || deleting) && styles.pressed]}
      >
        <Icon name="trash-outline" size={17} color={look.danger} />
        <Text style={face(look, 'semibold', 14.5, { color: look.danger })}>Delete page</Text>
      </Pressable>
      <ErrorLine text={state.deleteMessage} />
      <Dialog
        visible={asking || emptied}
        onClose={close}
        title={emptied ? "An empty page isn't saved. Delete it instead?" : 'Delete this page?'}
        text="This can't be undone."
        danger
        action="Delete"
        onAction={remove}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  section: { alignItems: 'center', marginTop: 14 },
  button: { flexDirection: 'row', alignItems: 'center', gap: 8, minHeight: 44, paddingHorizontal: 14 },
  pressed: { opacity: 0.6 },
})
