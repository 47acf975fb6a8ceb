/*
 * Puts into words where a diary page and its text stand, going by the page's state alone. Nothing
 * shows before the page has loaded; after that, each notice depends on its own part of the state,
 * so several can stand together. The buttons call the page editor and change nothing here. Two
 * versions of a page bring up a box of choices, and giving up this phone's words asks once more
 * first.
 */
import { StyleSheet, View } from 'react-native'
import { OFFLINE_WRITES } from '@/core/data/copies'
import { showDialog } from '@/platform/dialog'
import { tap } from '@/ui/haptics'
import { SavedCopyNote } from '@/ui/offline-notices'
import { ChoiceBox, Soft } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import type { PageEditor } from './page-editor'
import type { PageState } from './page-state'

/**
 * Ends in a space because one of two sentences follows, depending on whether writing is possible
 * offline.
 */
const NO_COPY = "You're offline, and this phone has no copy of this page yet. "

/** Everything the screen has to say about where the page and its words are. */
export function PageNotices({ page, state }: { page: PageEditor; state: PageState }) {
  // A notice takes the place of the warning about unkept writing, so those two never show
  // together.
  const { notice, unkept, versions, source, savedAt, queued, failed, loaded } = state
  if (!loaded) return null
  return (
    <View aria-live="polite" style={styles.notices}>
      {notice ? (
        <ChoiceBox icon="cloud-offline-outline" text={notice} />
      ) : (
        unkept && (
          <ChoiceBox
            icon="warning-outline"
            text="This phone can't keep your writing right now. Save the page before you leave it."
          />
        )
      )}
      {versions !== 'one' && <Versions page={page} state={state} />}
      {source === 'copy' && savedAt && (
        <SavedCopyNote savedAt={savedAt} onRetry={() => page.load()} style={styles.line} />
      )}
      {source === 'none' && (
        <Soft
          size={13.5}
          style={styles.line}
          text={
            NO_COPY +
            (OFFLINE_WRITES
              ? "What you write is kept here and syncs when you're back online."
              : "Open it again when you're back online to write.")
          }
        />
      )}
      {queued && (
        <Soft
          size={13.5}
          style={styles.line}
          text="Saved on this phone. This page will sync when you're back online."
        />
      )}
      {failed && (
        <View style={styles.line}>
          <LoadError compact title="Couldn't load this page, so it can't be saved yet" onRetry={() => page.load()} />
        </View>
      )}
    </View>
  )
}

/** Two versions of the page, until the person has chosen and saved. */
function Versions({ page, state }: { page: PageEditor; state: PageState }) {
  const chosen = state.versions === 'phone'
  // Only asks. Until the second button is pressed, the phone's words stay as they are.
  const keepOther = () =>
    showDialog({
      title: 'Keep this version?',
      message: page.isHeld()
        ? 'What you wrote on this phone while offline will be gone.'
        : 'What you wrote on this phone will be gone.',
      buttons: [
        { text: 'Cancel', style: 'cancel' },
        {
          text: 'Keep this one',
          style: 'destructive',
          onPress: () => {
            tap()
            void page.keepOtherVersion()
          },
        },
      ],
    })
  const text = chosen
    ? "This phone's version is back on the page. Save keeps it."
    : "This page also changed on another device. You're seeing that version. What you wrote on this phone is kept until you choose."
  // Needs no dialog: looking at the phone's version gives up neither of the two.
  const takeMine = { label: "Use this phone's version", onPress: page.takePhoneVersion }
  const takeOther = { label: 'Keep the other version', onPress: keepOther }
  // With the phone's version on the page, only the way back is left to offer. Both choices wait
  // while a save or a deletion runs.
  return (
    <ChoiceBox
      icon="git-compare-outline"
      text={text}
      choices={chosen ? [takeOther] : [takeMine, takeOther]}
      busy={state.saving || state.deleting}
    />
  )
}

const styles = StyleSheet.create({
  notices: { paddingHorizontal: 18 },
  line: { marginBottom: 10 },
})
