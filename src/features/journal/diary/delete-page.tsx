/*
 * Draws the delete button with its question and error line. A press asks, tells why the page can't
 * be deleted yet, or simply leaves; a confirmed delete goes through deletePage and ends in onLeave
 * or in a message. The same dialog opens without a press when the page's state says it was
 * emptied.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { Pressable } from '@/ui/pressable'
import { Dialog, ErrorLine, useLeftNote } from '@/ui/screen-kit'
import { deletePage } from './page-actions'
import type { PageEditor } from './page-editor'
import type { PageState } from './page-state'
import { isEmpty } from './version-rules'

type Props = {
  page: PageEditor
  state: PageState
  /** The page is gone, or was never there. */
  onLeave: () => void
}

const OFFLINE = "You're offline, and this phone has no copy of this page. Delete it when you're back online."
const UNREAD = "This page couldn't be loaded, so it can't be deleted yet."

/** Where nothing stands, the page is only left. One that nobody could read may be there all the same. */
export function DeletePage({ page, state, onLeave }: Props) {
  const look = useNotebook()
  const [asking, setAsking] = useState(false)
  const noteIfLeft = useLeftNote()
  const { emptied, loaded, failed, source, deleting } = state
  // Null means the page was read. A failed load is named before a missing copy.
  const unread = failed ? UNREAD : source === 'none' ? OFFLINE : null
  // Gone as soon as the page has been read after all.
  const [pressedUnread, setPressedUnread] = useState(false)
  // Either flag holds the dialog open, so both have to go.
  const close = () => {
    setAsking(false)
    page.show({ emptied: false })
  }
  const remove = async () => {
    close()
    if (await deletePage(page)) return onLeave()
    // Asked of the page again, because the state this function closed over dates from before the
    // delete.
    const { deleteMessage } = page.state()
    if (deleteMessage) noteIfLeft(deleteMessage)
  }
  return (
    <View style={styles.section}>
      <Pressable
        role="button"
        hitSlop={6}
        disabled={deleting || !loaded}
        aria-busy={deleting}
        onPress={() => {
          tap()
          // The order matters. An entry or a queued save is something to delete, so it asks even
          // if the page is unread. Next comes the unread page, whose emptiness proves nothing.
          // Only then may a page without words and new photos be left without a question.
          if (state.entryId || state.queued) setAsking(true)
          else if (unread) setPressedUnread(true)
          else if (isEmpty(page.words()) && state.newPhotos.length === 0) onLeave()
          else setAsking(true)
        }}
        style={({ pressed }) => [styles.button, (pressed || deleting || !loaded) && styles.pressed]}
      >
        <Icon name="trash-outline" size={17} color={look.danger} />
        <Text style={face(look, 'semibold', 14.5, { color: look.danger })}>Delete page</Text>
      </Pressable>
      <ErrorLine text={(pressedUnread && unread) || state.deleteMessage} />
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
